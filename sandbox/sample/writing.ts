// Helpers with which the sample lessons are written in a short, readable form.
import { marked } from 'marked';
import type { Le, Phase, PhaseTemplate, Point, Sitemap, Step } from '../../App/storage/records.ts';

/**
 * Placeholder for the base URL of files. Each reply contains the URL under which the app reaches the sandbox instead.
 */
export const FILES_PLACEHOLDER = 'http://assets.sandbox.example';
export const fileUrl = (path: string) => `${FILES_PLACEHOLDER}/${path}`;

export const picture = (path: string) => `![](${fileUrl(path)})`;
export const sound = (path: string) => `![](audio:${fileUrl(path)})`;
export const film = (path: string, poster: string) =>
  `(vimeo: "${fileUrl(path)}" stream: "${fileUrl(path)}" thumbnail: "${fileUrl(poster)}" source: "${fileUrl(path)}")`;

/** Converts Markdown to HTML, including the services' own notation for audio and video: they send each text in both. */
function toHtml(markdown: string) {
  const tags = markdown
    .replace(/!\[\]\(audio:(\S+?)\)/g, '<audio controls src="$1"></audio>')
    .replace(
      /\(vimeo: "(\S+?)" stream: "\S+?" thumbnail: "(\S+?)" source: "\S+?"\)/g,
      '<video controls src="$1" poster="$2"></video>',
    );
  return marked.parse(tags, { async: false }).trim();
}

const phaseTemplates: PhaseTemplate[] = [
  {
    Id: 1,
    Name: 'Knowledge',
    Icon: 'lessonicons/knowledgephase.png',
    Color: 'rgba(95, 156, 212, 1)',
  },
  { Id: 2, Name: 'Action', Icon: 'lessonicons/actionphase.png', Color: 'rgba(57, 181, 74, 1)' },
  {
    Id: 3,
    Name: 'Reflection',
    Icon: 'lessonicons/reflectionphase.png',
    Color: 'rgba(255, 151, 0, 1)',
  },
];

/** A step without ids: `lesson` assigns them. */
type StepDraft = Omit<Step, 'Id'>;

export const textStep = (markdown: string): StepDraft => ({
  Type: 0,
  IsQuestion: false,
  Content: toHtml(markdown),
  ContentMarkdown: markdown,
});

/** A step with the link to a video conference. */
export const conferenceStep = (Title: string, Link: string): StepDraft => ({
  Type: 4,
  IsQuestion: false,
  Title,
  SessionLinks: [{ Link }],
});

/** An open question. `answer` is the model answer. */
export const openQuestion = (
  question: string,
  answer: string,
  more: Partial<StepDraft> = {},
): StepDraft => ({
  Type: 1,
  IsQuestion: true,
  Question: question,
  Content: toHtml(question),
  ContentMarkdown: question,
  Answer: toHtml(answer),
  AnswerMarkdown: answer,
  SessionShowAnswer: true,
  Maxpoints: 5,
  ...more,
});

/** A multiple-choice question. Choices that begin with "+" are correct. With 0 `seconds` it has no time limit. */
export const choiceQuestion = (question: string, choices: string[], seconds = 0): StepDraft => ({
  Type: 1,
  IsQuestion: true,
  SessionShowAnswer: true,
  Maxpoints: 5,
  MCQId: 0,
  MCQ: {
    Question: toHtml(question),
    Point: 5,
    Time: seconds,
    Type: choices.filter((choice) => choice.startsWith('+')).length > 1 ? 2 : 1,
    Choices: choices.map((choice) => ({
      Id: 0,
      Choice: toHtml(choice.replace(/^\+ ?/, '')),
      IsCorrectAnswer: choice.startsWith('+'),
    })),
  },
});

export type Stop = {
  name: string;
  /** Position of the pin: x and y, as fractions of the image's width and height. */
  at: [number, number];
  /** Index of another map of the lesson, which the pin opens. */
  opensMap?: number;
  learn?: StepDraft[];
  act?: StepDraft[];
  /** The last question. If left out, a default question is asked. */
  reflect?: StepDraft | 'none';
};
export type Map = { picture: string; stops: Stop[] };

/**
 * Builds a lesson as the learning service sends it. The ids of its parts are `Id * 1000` plus a counter, so that the
 * lesson of a question can be found by the question's id.
 */
export function createLesson(Id: number, about: Partial<Le>, maps: Map[]): Le {
  let last = Id * 1000;
  const next = () => ++last;
  const mapIds = maps.map(next);

  const step = (draft: StepDraft, LePhaseId: number, StepNo: number): Step => {
    const made: Step = { ...draft, Id: next(), LePhaseId, StepNo };
    if (!draft.MCQ) return made;
    const MCQId = next();
    const Choices = draft.MCQ.Choices?.map((choice) => ({ ...choice, Id: next(), MCQId }));
    return { ...made, MCQId, MCQ: { ...draft.MCQ, Id: MCQId, Choices } };
  };
  const phase = (drafts: StepDraft[], kind: number, LePointId: number): Phase => {
    const phaseId = next();
    return {
      Steps: drafts.map((draft, at) => step(draft, phaseId, kind === 3 ? 0 : at + 1)),
      LePointId,
      PhaseId: kind,
      Tphase: phaseTemplates[kind - 1],
      Id: phaseId,
    };
  };
  const point = (stop: Stop, at: number, map: number): Point => {
    const pointId = next();
    const question = stop.reflect ?? openQuestion('What will you remember?', '');
    const hasQuestion = stop.opensMap === undefined && question !== 'none';
    return {
      Phases: [
        phase(stop.learn ?? [], 1, pointId),
        phase(stop.act ?? [], 2, pointId),
        phase(hasQuestion ? [{ ...question, Type: 3 }] : [], 3, pointId),
      ],
      Name: stop.name,
      Summary: '',
      LeSitemapId: mapIds[map],
      ResourcesNeeded: '',
      MarkerXPos: stop.at[0],
      MarkerYPos: stop.at[1],
      MarkerLabel: String(at + 1),
      LinkSitemapId: (stop.opensMap !== undefined && mapIds[stop.opensMap]) || 0,
      Id: pointId,
    };
  };
  const Sitemaps = maps.map(
    (map, number): Sitemap => ({
      Points: map.stops.map((stop, at) => point(stop, at, number)),
      Description: '',
      LeId: Id,
      ImagePath: map.picture,
      ParentSMId: number === 0 ? 0 : (mapIds[0] ?? 0),
      Id: mapIds[number] ?? 0,
    }),
  );

  return {
    AuthId: 1,
    AuthFirstName: 'Amira',
    AuthLastName: 'Haddad',
    AuthorName: 'Amira Haddad',
    AuthProfileImagePath: 'user/amira.png',
    OverallRating: 4.5,
    SchoolLevel: 'Grade 5',
    Syllabus: 'N/A',
    City: 'Leiden',
    Country: 'Netherlands',
    Address: '',
    Status: 'Published',
    TimeRequired: 45,
    TimeRequiredSelected: false,
    HasSiteMap: true,
    Tag: [],
    ResourcesNeeded: '',
    ...about,
    Sitemaps,
    Id,
    ExtId: `le-${Id}`,
  };
}
