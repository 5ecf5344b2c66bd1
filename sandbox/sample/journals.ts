import type { ServerAttachment, ServerJournal } from '../../App/storage/records.ts';
import { inDays } from './library.ts';
import { guid, SCHOOL } from './people.ts';

/** Also holds the reflections of lessons, which name their phase. */
export type JournalRecord = ServerJournal & {
  role: string;
  LePhaseId?: number;
  SessionId?: number;
  attachments: ServerAttachment[];
};

const entry = (
  Id: number,
  days: number,
  Name: string,
  Content: string,
  pictures: string[] = [],
) => ({
  Id,
  ExtId: guid(`journal ${Id}`),
  role: guid(`mateo ${SCHOOL} Learner`),
  Name,
  Content,
  JournalDate: inDays(days),
  AnsweredDate: inDays(days),
  LitstOfEquations: [],
  attachments: pictures.map((ImagePath, at) => ({ Id: Id * 100 + at, MediaType: 2, ImagePath })),
});

export const journals = (): JournalRecord[] => [
  entry(
    1,
    -1,
    'Our trip to the botanic garden',
    'The greenhouse was so warm that my glasses went white. I liked the pond best.',
    ['le/pond.png', 'le/leaf.png'],
  ),
  entry(2, -4, 'Rain gauge, week 2', 'Monday 4 mm, Tuesday 0 mm, Wednesday 11 mm!'),
  entry(3, -11, 'Rain gauge, week 1', 'I put a glass with lines on it on the balcony.', [
    'le/notes.png',
  ]),
  entry(4, -15, 'Experiment: beans in the dark', 'They grow faster, but they are white and thin.'),
];
