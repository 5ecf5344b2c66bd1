import { type ActionOf, type Handlers, reducerOf } from '../shell/slices';

export type LeCommentsState = { comments: Record<string, unknown> };

export const INITIAL_STATE: LeCommentsState = { comments: {} };

export const Actions = {
  leListAllCommentsAttempt: () => ({ type: 'LE_LIST_ALL_COMMENTS_ATTEMPT' }) as const,
};

export const ACTION_HANDLERS: Handlers<LeCommentsState, ActionOf<typeof Actions>> = {};

export const reducer = reducerOf(INITIAL_STATE, ACTION_HANDLERS);

export const Selectors = {};
