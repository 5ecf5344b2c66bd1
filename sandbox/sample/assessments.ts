import type { AssessmentResult } from '../../App/storage/records.ts';
import { dateInDays, MAPLE_HUB_ID } from './library.ts';

/** `SUID` is the id of the learner's membership in the hub. `Result` is 0 if the educator asks for another try. */
export type AssessmentAnswerRecord = AssessmentResult & { SUID: number; Result?: number };

export const assessmentAnswers = (): AssessmentAnswerRecord[] => [
  {
    ARID: 1,
    SUID: 122,
    SessionId: MAPLE_HUB_ID,
    AssessmentId: 1,
    AssessmentTaskId: 1,
    AssessmentResultAnswer: 'The fern. My room is dark, and ferns like that.',
    AnsweredDate: dateInDays(-3),
    AssessmentAttachments: [{ Id: 11, MediaType: 2, MediaPath: 'le/plant.png' }],
    Comment: 'A good reason! Where would you put it?',
    Result: 1,
  },
];
