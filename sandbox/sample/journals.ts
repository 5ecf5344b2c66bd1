/*
 * Creates the sample journal of one learner, with attachments and formulas as the services send
 * them. `journals` lists the entries, and `createEntry` expands each into a full record. Dates
 * count from the moment of the call, so the entries keep their age however long the sandbox runs.
 */
import type { ServerAttachment, ServerJournal } from '../../App/storage/records.ts';
import { dateInDays } from './library.ts';
import { guidFor, SCHOOL_ACCOUNT_ID } from './people.ts';

/** A journal entry, or a learner's reflection on a lesson. Only a reflection has a `LePhaseId`. */
export type JournalRecord = ServerJournal & {
  /**
   * The same id for all sample entries, made from the school's account id.
   */
  role: string;
  LePhaseId?: number;
  SessionId?: number;
  attachments: ServerAttachment[];
};

/** The services' `MediaType` by file extension: 2 is an image, 3 audio, 4 a video, 5 a document. */
const MEDIA_TYPES: Record<string, number> = { png: 2, mp3: 3, mp4: 4, txt: 5 };

/**
 * The text goes into the SVG and the MathML as it is, so it must not contain characters that are
 * special in XML. `width` has to suit the text, since SVG does not wrap it.
 */
const createFormula = (text: string, width: number) => {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="24" viewBox="0 0 ${width} 24"><text x="2" y="18" font-family="serif" font-size="18">${text}</text></svg>`;
  return {
    EquationType: 1,
    EquationSVG: `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`,
    EquationMML: `<math><mtext>${text}</mtext></math>`,
    EquationAccessibilityText: text,
  };
};

/**
 * Attachments and formulas are numbered separately from `Id * 100`: entry 7 has attachments 700
 * and 701, and a formula 700 as well. More than 100 of one sort would reach the ids of the next
 * entry. An unknown file extension counts as an image.
 */
const createEntry = (
  Id: number,
  daysFromNow: number,
  Name: string,
  Content: string,
  files: string[] = [],
  formulas: ReturnType<typeof createFormula>[] = [],
) => ({
  Id,
  ExtId: guidFor(`journal ${Id}`),
  role: guidFor(`mateo ${SCHOOL_ACCOUNT_ID} Learner`),
  Name,
  Content,
  JournalDate: dateInDays(daysFromNow),
  AnsweredDate: dateInDays(daysFromNow),
  LitstOfEquations: formulas.map((each, index) => ({ ...each, Id: Id * 100 + index })),
  attachments: files.map((ImagePath, index) => ({
    Id: Id * 100 + index,
    MediaType: MEDIA_TYPES[ImagePath.split('.').at(-1) ?? ''] ?? 2,
    ImagePath,
  })),
});

/**
 * Written from newest to oldest, from 1 to 27 days ago; nothing sorts them here.
 */
export const journals = (): JournalRecord[] => [
  createEntry(
    1,
    -1,
    'Our trip to the botanic garden',
    'The greenhouse was so warm that my glasses went white. I liked the pond best.\n\nI recorded the birds and filmed the water lilies. Daniel says a small child could sit on one leaf!',
    ['le/pond.png', 'le/leaf.png', 'le/birdsong.mp3', 'le/pond.mp4', 'journal/plants.txt'],
  ),
  createEntry(
    2,
    -4,
    'Rain gauge, week 2',
    'Monday 4 mm, Tuesday 0 mm, Wednesday 11 mm!',
    ['le/water.png'],
    [createFormula('(4 + 0 + 11) : 3 = 5 mm', 200)],
  ),
  createEntry(3, -11, 'Rain gauge, week 1', 'I put a glass with lines on it on the balcony.', [
    'le/notes.png',
  ]),
  createEntry(
    4,
    -15,
    'Experiment: beans in the dark',
    'They grow faster, but they are white and thin.',
    ['le/plant.png'],
  ),
  createEntry(
    5,
    -18,
    'Questions for Ms Haddad',
    'Why do ferns have no flowers? Where do bees sleep?',
  ),
  createEntry(
    6,
    -22,
    'Sound walk by the river',
    'Eyes closed for five minutes: a duck, the tram bridge, two bells, somebody who laughs.',
    ['le/birdsong.mp3'],
  ),
  createEntry(
    7,
    -27,
    'How many leaves has an oak? My guess and how I got there',
    'I counted one branch and then the branches.',
    ['le/leaf.png', 'journal/plants.txt'],
    [createFormula('250 × 400 = 100 000', 170)],
  ),
];
