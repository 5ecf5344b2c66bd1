// The actions and types for educators' comments on answers. `AssessmentSlice` includes them and holds the state.
import { failureCreator } from '../shell/store/slices';
import type { AssessmentAnswer } from '../storage/StoredRecords';

export type AssessmentCommentEntry = Pick<
  AssessmentAnswer,
  'ARID' | 'comment' | 'sessionId' | 'taskId' | 'assessmentId'
> & {
  /** 0: the learner should try again. 1: the educator liked the answer. Other values: no verdict. */
  commentResult: number;
};
/** `createdBy` is the role key of the learner who gave the answer. */
export type AssessmentCommentRecord = AssessmentCommentEntry & { createdBy: string };

type CommentMap = Record<string, AssessmentCommentEntry>;

export const Actions = {
  assessmentListCommentsAttempt: () => ({ type: 'ASSESSMENT_LIST_COMMENTS_ATTEMPT' }) as const,
  /** One comment to add, or `[]` to remove all comments. */
  assessmentListCommentsSuccess: (assessmentResult: AssessmentCommentRecord | []) =>
    ({ type: 'ASSESSMENT_LIST_COMMENTS_SUCCESS', assessmentResult }) as const,
  assessmentListCommentsFailure: failureCreator('ASSESSMENT_LIST_COMMENTS_FAILURE'),
};

export function addComment(
  comments: CommentMap,
  newComment: AssessmentCommentRecord | [],
): CommentMap {
  if (!('ARID' in newComment) || !newComment.ARID) return {};
  const { ARID, comment, commentResult, sessionId, taskId, assessmentId } = newComment;
  const entry = { ARID, comment, commentResult, sessionId, taskId, assessmentId };
  return { ...comments, [`${sessionId}.${taskId}`]: entry };
}
