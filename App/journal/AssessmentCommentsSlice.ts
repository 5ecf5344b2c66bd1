// What educators say to the answers: a part of the slice of the assessments.
import { failure } from '../shell/store/slices';
import type { AssessmentAnswer } from '../storage/StoredRecords';

export type AssessmentCommentEntry = Pick<
  AssessmentAnswer,
  'ARID' | 'comment' | 'sessionId' | 'taskId' | 'assessmentId'
> & {
  /** 0 asks for another try, 1 liked it; any other says nothing. */
  commentResult: number;
};
/** With the role key of whose answer it is. */
export type AssessmentCommentRecord = AssessmentCommentEntry & { createdBy: string };

type CommentMap = Record<string, AssessmentCommentEntry>;

export const Actions = {
  assessmentListCommentsAttempt: () => ({ type: 'ASSESSMENT_LIST_COMMENTS_ATTEMPT' }) as const,
  /** One comment, or an empty list when there is none at all any more. */
  assessmentListCommentsSuccess: (assessmentResult: AssessmentCommentRecord | []) =>
    ({ type: 'ASSESSMENT_LIST_COMMENTS_SUCCESS', assessmentResult }) as const,
  assessmentListCommentsFailure: failure('ASSESSMENT_LIST_COMMENTS_FAILURE'),
};

export function take(comments: CommentMap, told: AssessmentCommentRecord | []): CommentMap {
  if (!('ARID' in told) || !told.ARID) return {};
  const { ARID, comment, commentResult, sessionId, taskId, assessmentId } = told;
  const entry = { ARID, comment, commentResult, sessionId, taskId, assessmentId };
  return { ...comments, [`${sessionId}.${taskId}`]: entry };
}
