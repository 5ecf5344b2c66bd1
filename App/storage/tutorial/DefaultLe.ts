import type { Le, Phase, Point, Sitemap } from '../records';
import { SECOND_MAP_ID, secondMapPoints, startMapPoints } from './lesson';
import type { MediaName } from './media';
import { TUTORIAL_EXT_ID } from './steps';
import { TUTORIAL } from './tutorial';

const TUTORIAL_ID = TUTORIAL.id;
const START_MAP_ID = 1951;
const FIRST_PHASE_ID = 8364;

/**
 * The paths of the tutorial's images, relative to the asset URL. The images come with the app, and are never
 * downloaded.
 */
export const tutorialAssets = {
  'cover.jpg': `le/${TUTORIAL_EXT_ID}/coverimage-8d6a7816bfcb4e6.jpg`,
  'author.jpg': 'user/3f1d0c6a9be2475d8a10c4f7e25b96d1a83c07fe/profile.jpg',
  'start.jpg': `le/${TUTORIAL_EXT_ID}/start.jpg`,
  'more.jpg': `le/${TUTORIAL_EXT_ID}/more.jpg`,
  'knowledgephase.png': 'lessonicons/knowledgephase.png',
  'actionphase.png': 'lessonicons/actionphase.png',
  'reflectionphase.png': 'lessonicons/reflectionphase.png',
} satisfies Partial<Record<MediaName, string>>;

const createPhaseTemplate = (
  Id: number,
  Name: string,
  Icon: string,
  Color: string,
  ExtId: string,
) => ({
  Id,
  TemplatePhId: Id,
  TemplateId: 1,
  Name,
  Icon,
  Color,
  ExtId,
  StepCount: 0,
  HasImage: false,
  HasVideo: false,
  HasAudio: false,
  Leid: 0,
});
const phaseTemplates = [
  createPhaseTemplate(
    1,
    'Knowledge',
    tutorialAssets['knowledgephase.png'],
    'rgba(24, 66, 151, 1)',
    '97E15328-1678-44D2-A7E6-FFF9F73AFFB0',
  ),
  createPhaseTemplate(
    2,
    'Action',
    tutorialAssets['actionphase.png'],
    'rgba(57, 181, 74, 1)',
    '5930B392-BE7D-4FF2-9DE3-F22CFD372B24',
  ),
  createPhaseTemplate(
    3,
    'Reflection',
    tutorialAssets['reflectionphase.png'],
    'rgba(255, 151, 0, 1)',
    '405B9EE3-0A1E-4F01-8FF7-B7C8359522BD',
  ),
];

const allMapPoints = [...startMapPoints, ...secondMapPoints];

function toMapPoint(point: (typeof allMapPoints)[number], mapId: number): Point {
  const { Id, position, linkedMapId = 0, knowledge, action, reflection, ...texts } = point;
  const phases = [knowledge, action, reflection].map((steps, index): Phase => {
    const phaseId = FIRST_PHASE_ID + allMapPoints.indexOf(point) * phaseTemplates.length + index;
    const isReflection = steps === reflection;
    return {
      Id: phaseId,
      LePointId: Id,
      PhaseId: index + 1,
      Tphase: phaseTemplates[index],
      ...(isReflection &&
        point === allMapPoints[0] && { Guide: 'What was new? What was easy? What next?' }),
      Steps: steps.map((step, order) => ({
        ...step,
        LePhaseId: phaseId,
        StepNo: isReflection ? 0 : order + 1,
      })),
    };
  });
  const [MarkerXPos, MarkerYPos] = position;
  return {
    Id,
    LeSitemapId: mapId,
    ResourcesNeeded: '',
    ...texts,
    MarkerXPos,
    MarkerYPos,
    LinkSitemapId: linkedMapId,
    Phases: phases,
  };
}

const toMap = (
  Id: number,
  ImagePath: string,
  points: typeof allMapPoints,
  ParentSMId = 0,
): Sitemap => ({
  Id,
  LeId: TUTORIAL_ID,
  ParentSMId,
  ImagePath,
  Points: points.map((point) => toMapPoint(point, Id)),
});

const questionsOf = (type: number) =>
  allMapPoints
    .flatMap(({ knowledge, action, reflection }) => [...knowledge, ...action, ...reflection])
    .filter((step) => step.Type === type)
    .map((step) => `${step.Question ?? step.ContentMarkdown ?? ''}\r\n`)
    .join('');

/** In the format of a lesson from the server, including fields that the app doesn't read. */
const tutorial = {
  Id: TUTORIAL_ID,
  ExtId: TUTORIAL_EXT_ID,
  IsDefaultLE: true,
  SessionId: 0,
  SessionUserType: 0,
  AccountId: 0,
  HasSiteMap: true,
  Favourite: true,
  ShowAnswer: true,
  HasReviewed: false,
  TimeRequired: 60,
  TimeRequiredSelected: false,
  Duration: '1 hrs',
  OverallRating: 3.5,
  Status: 'Draft',
  StatusId: 1,
  ContStatus: 0,
  AuthId: 756,
  ProAccountId: 756,
  ContributorId: 756,
  ContributorType: 1,
  AuthorName: 'Tiro Author',
  AuthProfileImagePath: tutorialAssets['author.jpg'],
  CoverImagePath: tutorialAssets['cover.jpg'],
  SchoolLevel: 'General',
  Subject: 'General',
  Segment: 'General',
  Syllabus: 'N/A',
  SyllabusId: 1,
  MacroConcept: 'Progress',
  MicroConcept: 'Purpose',
  Syllabi: [{ LeId: TUTORIAL_ID, SyllabiId: 6, Name: 'N/A', Id: 0 }],
  Segments: [{ LeId: TUTORIAL_ID, SegId: 7, Name: 'General', Id: 0 }],
  Subjects: [{ LeId: TUTORIAL_ID, SubjId: 51, Name: 'General', Id: 0 }],
  SchoolLevels: [{ LeId: TUTORIAL_ID, SchoolLevId: 13, Name: 'General', Id: 0 }],
  Tag: ['Tutorial'],
  PlaceId: 210,
  EntranceFee: false,
  Guide: false,
  ImageQuantity: 0,
  AudioQuantity: 0,
  VideoQuantity: 0,
  TotalFileSize: 0,
  Updated: '2019-03-13T06:47:02.3319586+00:00',
  Name: TUTORIAL.title,
  Summary:
    'A lesson about lessons: how maps, places, questions and the journal work. After it you know your way around.',
  Factual: questionsOf(1),
  Debatable: questionsOf(3),
  ResourcesNeeded: 'This device',
  ProAccountName: 'Tiro',
  Place: 'Wherever you are',
  City: 'Anywhere',
  Country: 'Everywhere',
  Address: 'Wherever you are',
  Sitemaps: [
    toMap(START_MAP_ID, tutorialAssets['start.jpg'], startMapPoints),
    toMap(SECOND_MAP_ID, tutorialAssets['more.jpg'], secondMapPoints, START_MAP_ID),
  ],
};

/** The lessons that come with the app, by id. */
export const DefaultLe: Record<number, Le> = { [TUTORIAL_ID]: tutorial };
