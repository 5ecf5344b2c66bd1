import {
  type ActionOf,
  failureCreator,
  type ReducerHandlers,
  type RestoreAction,
  reducerOf,
  type UserDataClearAction,
} from '../shell/store/slices';
import type { LeComments } from '../storage/records';

/** Educators' comments on answers, by "<lesson id>.<session id>". Saved on the device. */
export type LeCommentsState = { comments: Record<string, LeComments> };

export const INITIAL_STATE: LeCommentsState = { comments: {} };

/** An educator's new or changed comment on one answer, received as a push notification. */
export type CommentUpdate = {
  LeId: number;
  SessionId: number;
  QuestionId: number;
  Comment: string;
  Result: number;
};

export const Actions = {
  leListAllCommentsAttempt: () => ({ type: 'LE_LIST_ALL_COMMENTS_ATTEMPT' }) as const,
  leListAllCommentsSuccess: (result: LeComments[]) =>
    ({ type: 'LE_LIST_ALL_COMMENTS_SUCCESS', result }) as const,
  leListAllCommentsFailure: failureCreator('LE_LIST_ALL_COMMENTS_FAILURE'),
  leListLeCommentsAttempt: (sessionId: number, leId: number) =>
    ({ type: 'LE_LIST_LE_COMMENTS_ATTEMPT', sessionId, leId }) as const,
  leListLeCommentsSuccess: (result: LeComments[]) =>
    ({ type: 'LE_LIST_LE_COMMENTS_SUCCESS', result }) as const,
  leListLeCommentsFailure: failureCreator('LE_LIST_LE_COMMENTS_FAILURE'),
  leListLeCommentUpdate: (result: CommentUpdate) =>
    ({ type: 'LE_LIST_LE_COMMENT_UPDATE', result }) as const,
  leClearAllComments: () => ({ type: 'LE_CLEAR_ALL_COMMENTS' }) as const,
};

const keyOf = ({ LeId, SessionId }: { LeId: number; SessionId: number }) => `${LeId}.${SessionId}`;

export const ACTION_HANDLERS: ReducerHandlers<
  LeCommentsState,
  ActionOf<typeof Actions> | RestoreAction<{ lecomments: LeCommentsState }> | UserDataClearAction
> = {
  STORE_RESTORE: (state, { stored }) =>
    stored.lecomments ? { comments: stored.lecomments.comments } : state,
  USER_DATA_CLEAR: () => INITIAL_STATE,
  LE_CLEAR_ALL_COMMENTS: () => INITIAL_STATE,
  LE_LIST_ALL_COMMENTS_SUCCESS: (_, { result }) => ({
    comments: Object.fromEntries(result.map((comments) => [keyOf(comments), comments])),
  }),
  LE_LIST_LE_COMMENTS_SUCCESS(state, { result: [comments] }) {
    return comments ? { comments: { ...state.comments, [keyOf(comments)]: comments } } : state;
  },
  LE_LIST_LE_COMMENT_UPDATE(state, { result: { QuestionId, Comment, Result, ...lesson } }) {
    const lessonComments = state.comments[keyOf(lesson)];
    const oldComment = lessonComments?.SessionComments?.find(
      (comment) => comment.QuestionId === QuestionId,
    );
    if (!oldComment) return state;
    const SessionComments = lessonComments?.SessionComments?.map((comment) =>
      comment === oldComment ? { ...comment, Comment, Result } : comment,
    );
    return {
      comments: {
        ...state.comments,
        [keyOf(lesson)]: { ...lesson, ...lessonComments, SessionComments },
      },
    };
  },
};

export const reducer = reducerOf(INITIAL_STATE, ACTION_HANDLERS);

export const Selectors = {
  getCommentsDict: (state: LeCommentsState) => state.comments,
};
