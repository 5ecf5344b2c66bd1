import { type ActionOf, type RestoreAction, reducerOf } from './slices';

/**
 * What is typed into open forms, under their owners and names. It is kept across launches, so that it outlives a killed app;
 * whoever else is here by then asks for other names.
 */
export type DraftState = Record<string, object>;

export const Actions = {
  draftChange: (key: string, change: object) => ({ type: 'DRAFT_CHANGE', key, change }) as const,
  draftDrop: (key: string) => ({ type: 'DRAFT_DROP', key }) as const,
};

export const reducer = reducerOf<
  DraftState,
  ActionOf<typeof Actions> | RestoreAction<{ drafts: DraftState }>
>(
  {},
  {
    STORE_RESTORE: (state, { stored }) => stored.drafts ?? state,
    DRAFT_CHANGE: (state, { key, change }) => ({ ...state, [key]: { ...state[key], ...change } }),
    DRAFT_DROP(state, { key }) {
      const { [key]: dropped, ...others } = state;
      return dropped ? others : state;
    },
  },
);

export const Selectors = {
  getDraft: (state: DraftState, key: string) => state[key],
};
