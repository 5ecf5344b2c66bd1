// Sample data for fixtures.ts: a complete lesson, with comments, journals and plans of one hub. Load this file only
// with `import()`, so that users don't have to load it: the data is only used during development.

const HUB_ID = 3;
const LEARNER_TYPE = 3;
const guid = (number: number) => `7e57da7a-0000-4000-8000-${String(number).padStart(12, '0')}`;

// ---- Tokens ----

const base64url = (text: string) =>
  btoa(text).replace(/\+/g, '-').replace(/\//g, '_').replace(/=/g, '');

/** Id of the user to whom the tokens belong. The sandbox has the same user. */
const USER_ID = 4;

/** Creates a token that can be decoded like a real one, but has no valid signature. */
const createAccessToken = (scope: string, issuedAt: number) => {
  const claims = {
    sub: String(USER_ID),
    role: 'Learner',
    name: 'Mira Lin',
    email: 'learner@school.example',
    scope,
    iat: issuedAt,
    exp: issuedAt + 86399,
  };
  const signature = 'sample data, signed by nobody; '.repeat(9).slice(0, 256);
  return [JSON.stringify({ alg: 'RS256', typ: 'JWT' }), JSON.stringify(claims), signature]
    .map(base64url)
    .join('.');
};

const createTokenReply = (
  access_token: string,
  refresh_token: string,
  issuedDay: string,
  expiryDay: string,
) => ({
  access_token,
  token_type: 'bearer',
  expires_in: 86399,
  refresh_token,
  'as:client_id': 'tiro-app',
  userName: 'learner@school.example',
  '.issued': `${issuedDay} Mar 2021 14:30:00 GMT`,
  '.expires': `${expiryDay} Mar 2021 14:30:00 GMT`,
});

export const signInFixture = createTokenReply(
  createAccessToken('openid offline_access tiro_auth_api', 1614954600),
  '5a3f0c19d27b4e8896e1c4d2073fab61',
  'Fri, 05',
  'Sat, 06',
);
export const refreshTokenFixture = createTokenReply(
  createAccessToken('tiro_auth_api', 1615041000),
  'c81d94b7e06f4a52b3d7509e1f28ca34',
  'Sat, 06',
  'Sun, 07',
);

// ---- The lesson ----

const LE_ID = 501;
const lessonFolder = `le/${guid(LE_ID)}`;
const pictureMarkdown = (name: string) =>
  `![](https://www.tiro.example/assets/${lessonFolder}/${name})`;

/** Converts Markdown to HTML, but only the kinds of Markdown that the sample texts contain. */
const toHtml = (markdown: string) =>
  markdown
    .split('\n\n')
    .map((block) => {
      if (block.startsWith('<')) return block;
      const inline = block
        .replace(/!\[\]\((.+?)\)/g, '<img src="$1" alt="">')
        .replace(/\[(.+?)\]\((.+?)\)/g, '<a href="$2">$1</a>')
        .replace(/\*\*(.+?)\*\*/g, '<strong>$1</strong>')
        .replace(/_(\w.*?)_(?!\w)/g, '<em>$1</em>');
      return inline.startsWith('- ')
        ? `<ul>${inline.replace(/^- (.*)$/gm, '<li>$1</li>')}</ul>`
        : `<p>${inline}</p>`;
    })
    .join('\n');
const toWindowsLines = (text: string) => text.replace(/\n/g, '\r\n');

type Question = [question: string, answer: string];
const places: {
  name: string;
  summary: string;
  resources: string;
  position: [number, number];
  knowledge: string[];
  action: string;
  factual: Question[];
  conceptual: Question[];
  debatable: Question;
  guide?: string;
}[] = [
  {
    name: 'The spring',
    summary: 'Where the river begins, and why it never stops.',
    resources: 'Notebook, a clear jar',
    position: [0.22, 0.31],
    knowledge: [
      `Rain that falls on the hill does not run straight to the river. Most of it sinks into the ground and travels **slowly** through sand and gravel, sometimes for years, until it meets a layer of clay. There it can sink no further, and comes out as a _spring_.[1](#_ftn1)\n\n${pictureMarkdown('spring.jpg')}\n\n[1](#_ftnref1) Water Atlas of the Valley, page 12.`,
      'On its way the water is cleaned:\n\n- gravel holds back leaves and twigs\n- sand holds back mud\n- tiny living things eat what is left\n\n<div data-oembed-url="https://video.example/watch/spring"><iframe src="https://video.example/embed/spring" title="A spring in winter" allowfullscreen></iframe></div>',
    ],
    action:
      'Fill the jar at the spring and hold it against the light. Then fill it again **twenty steps downstream**, and compare.',
    factual: [
      ['What stops the water from sinking deeper?', 'A layer of **clay**.'],
      [
        'Which of the two jars was clearer?',
        'The one from the spring: the stream has already picked up earth.',
      ],
    ],
    conceptual: [
      [
        'Why does the spring run even after weeks without rain?',
        'The ground stores water like a sponge and gives it back slowly.',
      ],
      [
        'What would change if the hill were paved?',
        'The rain would run off at once: **floods** after a storm, a dry spring in summer.',
      ],
      [
        'How is the ground like a filter in a kitchen?',
        'Both let water through and keep back what is larger than their gaps.',
      ],
      [
        'Who lives from the spring besides people?',
        'Fire salamanders, stone flies, mosses, and whoever eats them.',
      ],
    ],
    debatable: [
      'Should anybody be allowed to own a spring?',
      'There is no single answer. Think of who needs the water, and of who looks after it.',
    ],
  },
  {
    name: 'The mill bridge',
    summary: 'What the river does for the town, and the town for the river.',
    resources: '',
    position: [0.68, 0.57],
    knowledge: [
      `For six hundred years the river turned the wheels of the town: first for **flour**, then for _cloth_, and last for electric light.\n\n${pictureMarkdown('mill.jpg')}`,
    ],
    action:
      'Stand on the bridge. Let a leaf float from one side to the other and count the seconds. The bridge is nine metres wide.',
    factual: [
      ['How many seconds did the leaf take?', 'Between 6 and 12, depending on the season.'],
      [
        'How fast is the river?',
        'Nine metres divided by your seconds: about **one metre a second**.',
      ],
    ],
    conceptual: [
      [
        'Why is the water faster under the bridge than above it?',
        'The same water has to pass through a narrower place.',
      ],
      [
        'Why was the mill built here and not at the spring?',
        'Here there is more water, and it falls further.',
      ],
      [
        'What did the dam mean for the fish?',
        'They could no longer reach the gravel where they lay their eggs.',
      ],
      [
        'How could a town use the river and leave room for fish?',
        'With a _fish ladder_, for example: a small stream around the dam.',
      ],
    ],
    debatable: [
      'Should the old dam be taken away?',
      'Weigh the fish, the floods, the power and the memory of the town against each other.',
    ],
    guide: toWindowsLines(
      'What did you see yourself?\nWhom would you ask?\nWhat would change your mind?',
    ),
  },
];

const MAP_ID = 701;
const toTextStep = (markdown: string) => ({
  Type: 0,
  Content: toHtml(markdown),
  ContentMarkdown: toWindowsLines(markdown),
  IsQuestion: false,
});
const toQuestionStep =
  (Type: number) =>
  ([Question, answer]: Question) => ({
    Type,
    Question,
    Answer: toHtml(answer),
    AnswerMarkdown: toWindowsLines(answer),
    IsQuestion: true,
  });

const mapPoints = places.map((place, index) => {
  const Id = MAP_ID + 1 + index;
  const createPhase = (PhaseId: number, steps: { Type: number }[]) => {
    const LePhaseId = Id * 10 + PhaseId;
    return {
      Steps: steps.map((step, at) => ({
        ...step,
        StepNo: step.Type === 3 ? 0 : at + 1,
        LePhaseId,
        Id: LePhaseId * 10 + at,
      })),
      LePointId: Id,
      PhaseId,
      Id: LePhaseId,
    };
  };
  return {
    Phases: [
      createPhase(1, place.knowledge.map(toTextStep)),
      createPhase(2, [
        toTextStep(place.action),
        ...place.factual.map(toQuestionStep(1)),
        ...place.conceptual.map(toQuestionStep(2)),
      ]),
      {
        ...createPhase(3, [toQuestionStep(3)(place.debatable)]),
        ...(place.guide && { Guide: place.guide }),
      },
    ],
    Name: place.name,
    Summary: place.summary,
    LeSitemapId: MAP_ID,
    ResourcesNeeded: place.resources,
    MarkerXPos: place.position[0],
    MarkerYPos: place.position[1],
    MarkerLabel: 'AB'.charAt(index),
    LinkSitemapId: 0,
    Id,
  };
});

const joinQuestions = (getQuestions: (place: (typeof places)[number]) => Question[]) =>
  places
    .flatMap(getQuestions)
    .map(([text]) => `${text}\r\n`)
    .join('');
const formatHours = (minutes: number) => `${Math.round(minutes / 6) / 10} hrs`;

const lesson = {
  Name: 'A river and its town',
  Summary: 'Follow the water from its spring to the mill bridge, and ask whose river it is.',
  SyllabusCoverage: 'Water cycle, settlement, use of natural resources',
  TimeRequired: 90,
  Duration: formatHours(90),
  ResourcesNeeded: 'Notebook, a clear jar, boots',
  City: 'Millbrook, Northshire',
  Country: 'United Kingdom',
  CoverImagePath: `${lessonFolder}/coverimage.jpg`,
  Favourite: true,
  ExtId: guid(LE_ID),
};

export const fullLeFixture = {
  ...lesson,
  AuthId: 1002,
  AuthFirstName: 'Tomas',
  AuthLastName: 'Okafor',
  AuthProfileImagePath: 'user/1002.jpg',
  UserRating: 0,
  OverallRating: 4.5,
  SchoolLevel: 'Grade 7',
  Subject: 'Geography',
  Syllabus: 'National',
  Place: 'Millbrook riverside',
  Status: 'Published',
  Factual: joinQuestions((place) => place.factual),
  Conceptual: joinQuestions((place) => place.conceptual),
  Debatable: joinQuestions((place) => [place.debatable]),
  SessionId: HUB_ID,
  SessionUserType: LEARNER_TYPE,
  Sitemaps: [
    {
      Points: mapPoints,
      Description: 'The valley',
      LeId: LE_ID,
      ImagePath: `${lessonFolder}/map.jpg`,
      ParentSMId: 0,
      Id: MAP_ID,
    },
  ],
  ContributorId: 1002,
  SchoolLevelId: 7,
  SubjectId: 4,
  SyllabusId: 1,
  PlaceId: 31,
  Address: '1 Bridge Lane, Millbrook',
  SegmentId: 2,
  MacroConcept: 'Systems',
  MicroConcept: 'Cycle',
  ConceptualLens: 'Interdependence',
  InquiryStatement: 'People and rivers shape each other.',
  StatusId: 7,
  ProductId: '0000000501',
  Id: LE_ID,
};

// ---- The library ----

type LibraryRow = [
  name: string,
  subject: string,
  minutes: number,
  summary: string,
  resources?: string,
];
const otherLessons: LibraryRow[] = [
  [
    'Shadows at noon',
    'Mathematics',
    45,
    'Measure the height of a tree with a stick.',
    'Stick, tape',
  ],
  ['Voices of the market', 'Languages', 60, 'Ask, listen and write down five stories.', 'Notebook'],
  ['What bees know', 'Biology', 75, 'Watch one flower for ten minutes.', 'Watch'],
  ['A wall tells', 'History', 50, 'Read the age of a house from its stones.'],
  ['Rhythm of the street', 'Music', 40, 'Make a piece out of the sounds around you.', 'Recorder'],
  ['The fair price', 'Economics', 55, 'Who earns what on a loaf of bread?'],
];
const createLibraryEntry = (LeId: number, subject: string, rest: object) => ({
  LeId,
  SessionId: HUB_ID,
  SessionStatus: 1,
  StartDate: '2021-03-01T00:00:00+00:00',
  EndDate: '2021-07-31T00:00:00+00:00',
  AuthId: 1002,
  AuthFirstName: 'Tomas',
  AuthLastName: 'Okafor',
  Rating: 0,
  SubjectName: subject,
  UserType: LEARNER_TYPE,
  SyllabusId: 0,
  SyllabusName: 'National',
  SegmentName: 'Lower secondary',
  ...rest,
  Id: 0,
});
export const leListFixture = [
  createLibraryEntry(LE_ID, 'Geography', lesson),
  ...otherLessons.map(([Name, subject, TimeRequired, Summary, ResourcesNeeded], index) => {
    const id = LE_ID + 1 + index;
    return createLibraryEntry(id, subject, {
      Name,
      Summary,
      CoverImagePath: `le/${guid(id)}/coverimage.jpg`,
      Favourite: false,
      SyllabusCoverage: subject,
      TimeRequired,
      Duration: formatHours(TimeRequired),
      ...(ResourcesNeeded && { ResourcesNeeded }),
      City: lesson.City,
      Country: lesson.Country,
      ExtId: guid(id),
    });
  }),
];

const createLessonComments = (
  LeId: number,
  answers: [id: number, question: string, comment: string][],
) => ({
  LeId,
  SessionUserId: 0,
  Comment: '',
  SessionId: HUB_ID,
  SessionComments: answers.map(([QuestionId, Question, Comment]) => ({
    SUID: 4001,
    SessionId: HUB_ID,
    Comment,
    LeId,
    QuestionId,
    Question,
  })),
});
const commentedQuestion = mapPoints[0]?.Phases[1]?.Steps[1];
export const commentsFixture = [
  createLessonComments(LE_ID, [
    [commentedQuestion?.Id ?? 0, places[0]?.factual[0]?.[0] ?? '', 'Well seen. How thick is it?'],
  ]),
  createLessonComments(LE_ID + 1, [
    [8001, 'How tall is the tree?', 'Check the length of your stick again.'],
  ]),
];

// ---- Journals ----

export const reflectionFixture = {
  UserId: USER_ID,
  LePhaseId: mapPoints[0]?.Phases[2]?.Id ?? 0,
  Content: 'I think a spring belongs to everybody who drinks from it.',
  Id: 6001,
  ExtId: guid(6001),
};

const createAttachments = (JournalId: number, MediaType: number, names: string[]) =>
  names.map((name, index) => {
    const Id = JournalId * 10 + MediaType + index;
    return { JournalId, MediaType, ImagePath: `journal/${JournalId}/${name}`, Id, ExtId: guid(Id) };
  });
type JournalText = [
  name: string,
  text: string,
  pictures?: string[],
  sounds?: string[],
  films?: string[],
];
const journals: JournalText[] = [
  ['At the spring', 'The water was so cold that my hand went red.', ['hand.jpg', 'jar.jpg']],
  ['Sounds of the mill', 'You can hear the old wheel from the bridge.', [], ['wheel.m4a']],
  ['The leaf race', 'My leaf took eight seconds, Jonas said seven.', [], [], ['race.mp4']],
  ['Questions for tomorrow', 'Who decides how much water the mill may take?'],
];
export const journalListFixture = journals.map(
  ([Name, Content, pictures = [], sounds = [], films = []], index) => {
    const Id = 6101 + index;
    return {
      UserId: USER_ID,
      SessionId: HUB_ID,
      LePhaseId: mapPoints[0]?.Phases[0]?.Id ?? 0,
      Content,
      CommentedBy: 0,
      ImagePath: 'https://www.tiro.example/assets/user/1001.jpg',
      Name,
      ImageAttachments: createAttachments(Id, 2, pictures),
      AudioAttachments: createAttachments(Id, 3, sounds),
      VideoAttachments: createAttachments(Id, 4, films),
      Id,
      ExtId: guid(Id),
      Updated: `2021-03-0${5 + index}T14:30:00.1234567+00:00`,
    };
  },
);

// ---- Plans ----

const PLAN_ID = 801;
export const fullPlansFixture = [
  {
    Name: 'A day at the river',
    Description: 'Everything for our walk',
    StartDate: '2021-03-05T00:00:00+00:00',
    EndDate: '2021-03-06T00:00:00+00:00',
    UserId: USER_ID,
    ImagePath: `plan/${guid(PLAN_ID)}/cover.jpg`,
    SessionId: HUB_ID,
    PlanItems: [
      {
        PlanItemTypeId: 1,
        Name: 'Meet at the school gate',
        Description: 'We walk together',
        StartDate: '2021-03-05T09:00:00+08:00',
        EndDate: '2021-03-05T09:30:00+08:00',
        Notes: 'Boots and a warm jacket',
        PlanId: PLAN_ID,
        Id: 811,
        ExtId: guid(811),
      },
      {
        PlanItemTypeId: 2,
        Name: lesson.Name,
        Description: lesson.Name,
        StartDate: '2021-03-05T10:00:00+08:00',
        EndDate: '2021-03-05T10:00:00+08:00',
        LeId: LE_ID,
        PlanId: PLAN_ID,
        Id: 812,
        ExtId: guid(812),
      },
    ],
    Id: PLAN_ID,
    ExtId: guid(PLAN_ID),
  },
];
