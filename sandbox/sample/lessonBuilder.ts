// Builds the sample lessons from short descriptions.
import { marked } from 'marked';
import type { Le, Phase, PhaseTemplate, Point, Sitemap, Step } from '../../App/storage/records.ts';

/**
 * Placeholder for the base URL of files. In each reply, it is replaced with the URL that the app uses for the sandbox.
 */
export const FILES_PLACEHOLDER = 'http://assets.sandbox.example';
export const fileUrl = (path: string) => `${FILES_PLACEHOLDER}/${path}`;

export const picture = (path: string) => `![](${fileUrl(path)})`;
export const sound = (path: string) => `![](audio:${fileUrl(path)})`;
export const video = (path: string, poster: string) =>
  `(vimeo: "${fileUrl(path)}" stream: "${fileUrl(path)}" thumbnail: "${fileUrl(poster)}" source: "${fileUrl(path)}")`;

/**
 * Converts Markdown to HTML, because the services send each text in both formats. Audio and video have a notation of
 * their own in the Markdown.
 */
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

/** A step without ids. `createLesson` adds them. */
type StepSample = Omit<Step, 'Id'>;

export const textStep = (markdown: string): StepSample => ({
  Type: 0,
  IsQuestion: false,
  Content: toHtml(markdown),
  ContentMarkdown: markdown,
});

/** A step with the link to a video conference. */
export const conferenceStep = (Title: string, Link: string): StepSample => ({
  Type: 4,
  IsQuestion: false,
  Title,
  SessionLinks: [{ Link }],
});

/** Creates a question that is answered with a text. `answer` is the model answer. */
export const openQuestion = (
  question: string,
  answer: string,
  overrides: Partial<StepSample> = {},
): StepSample => ({
  Type: 1,
  IsQuestion: true,
  Question: question,
  Content: toHtml(question),
  ContentMarkdown: question,
  Answer: toHtml(answer),
  AnswerMarkdown: answer,
  SessionShowAnswer: true,
  Maxpoints: 5,
  ...overrides,
});

/** Creates a multiple-choice question. Correct choices begin with "+". If `seconds` is 0, there is no time limit. */
export const choiceQuestion = (question: string, choices: string[], seconds = 0): StepSample => ({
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

export type PointSample = {
  name: string;
  /** Position of the pin: x and y, as fractions of the image's width and height. */
  position: [number, number];
  /** Index of another map of the lesson, which the pin opens. */
  linkedMapIndex?: number;
  learn?: StepSample[];
  act?: StepSample[];
  /** The last question. If left out, a default question is asked. */
  reflect?: StepSample | 'none';
};
export type MapSample = { image: string; points: PointSample[] };

/**
 * Builds a lesson as the learning service sends it. The ids of all its parts are `Id * 1000` plus a counter, so that
 * the id of a question also tells its lesson.
 */
export function createLesson(Id: number, lessonFields: Partial<Le>, maps: MapSample[]): Le {
  let lastId = Id * 1000;
  const nextId = () => ++lastId;
  const mapIds = maps.map(nextId);

  const createStep = (stepSample: StepSample, LePhaseId: number, StepNo: number): Step => {
    const created: Step = { ...stepSample, Id: nextId(), LePhaseId, StepNo };
    if (!stepSample.MCQ) return created;
    const MCQId = nextId();
    const Choices = stepSample.MCQ.Choices?.map((choice) => ({ ...choice, Id: nextId(), MCQId }));
    return { ...created, MCQId, MCQ: { ...stepSample.MCQ, Id: MCQId, Choices } };
  };
  const createPhase = (
    stepSamples: StepSample[],
    phaseNumber: number,
    LePointId: number,
  ): Phase => {
    const phaseId = nextId();
    return {
      Steps: stepSamples.map((stepSample, index) =>
        createStep(stepSample, phaseId, phaseNumber === 3 ? 0 : index + 1),
      ),
      LePointId,
      PhaseId: phaseNumber,
      Tphase: phaseTemplates[phaseNumber - 1],
      Id: phaseId,
    };
  };
  const createPoint = (pointSample: PointSample, pointIndex: number, mapIndex: number): Point => {
    const pointId = nextId();
    const question = pointSample.reflect ?? openQuestion('What will you remember?', '');
    const hasQuestion = pointSample.linkedMapIndex === undefined && question !== 'none';
    return {
      Phases: [
        createPhase(pointSample.learn ?? [], 1, pointId),
        createPhase(pointSample.act ?? [], 2, pointId),
        createPhase(hasQuestion ? [{ ...question, Type: 3 }] : [], 3, pointId),
      ],
      Name: pointSample.name,
      Summary: '',
      LeSitemapId: mapIds[mapIndex],
      ResourcesNeeded: '',
      MarkerXPos: pointSample.position[0],
      MarkerYPos: pointSample.position[1],
      MarkerLabel: String(pointIndex + 1),
      LinkSitemapId:
        (pointSample.linkedMapIndex !== undefined && mapIds[pointSample.linkedMapIndex]) || 0,
      Id: pointId,
    };
  };
  const Sitemaps = maps.map(
    (map, mapIndex): Sitemap => ({
      Points: map.points.map((stop, index) => createPoint(stop, index, mapIndex)),
      Description: '',
      LeId: Id,
      ImagePath: map.image,
      ParentSMId: mapIndex === 0 ? 0 : (mapIds[0] ?? 0),
      Id: mapIds[mapIndex] ?? 0,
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
    ...lessonFields,
    Sitemaps,
    Id,
    ExtId: `le-${Id}`,
  };
}
