import { type ActionOf, reducerOf, type UserDataClearAction } from './slices';

export type Draft<Form = object> = {
  form: Form;
  /** Idempotency key, by which the server recognises a resend. Undefined if the present text was not sent yet. */
  sentAs?: string;
  /** A queued job is sending it: the open form still shows the draft, but only the job is saved on the device. */
  isQueued?: boolean;
  /** The last request with this draft has failed. Closing the form then keeps the draft. */
  isRefused?: boolean;
};
export type Drafts = Partial<Record<string, Draft>>;

/**
 * What users have typed but not sent, of all roles that have used this device. The keys are made by `getDraftKey`. A
 * draft is saved on the device from the first letter, until its request has succeeded.
 */
export type DraftState = { all: Drafts };

export const Actions = {
  /** Adds drafts that were saved on the device. Those that are in the store already are newer, and stay. */
  draftsLoaded: (drafts: Drafts) => ({ type: 'DRAFTS_LOADED', drafts }) as const,
  draftChange: (key: string, change: object) => ({ type: 'DRAFT_CHANGE', key, change }) as const,
  draftSetStatus: (key: string, mark: Omit<Draft, 'form'>) =>
    ({ type: 'DRAFT_SET_STATUS', key, mark }) as const,
  /** Deletes a draft. With `sent`, the form as it was sent, text that was typed after sending stays. */
  draftDelete: (key: string, sent?: object) => ({ type: 'DRAFT_DELETE', key, sent }) as const,
};

/**
 * Fields with files. A change to any other field drops the idempotency key: otherwise, the server would take the new
 * text for a resend of the old one, and ignore it.
 */
const FILE_FIELDS = ['files', 'topicImage', 'ImagePath'];
const changesText = (change: object) =>
  Object.keys(change).some((name) => !FILE_FIELDS.includes(name));

/** Returns only the added text if the user has continued the sent text; otherwise the whole new value. */
function textSince(value: unknown, sent: unknown) {
  if (value === sent) return undefined;
  if (typeof value !== 'string' || typeof sent !== 'string') return value;
  const [text, sentText] = [value.trimStart(), sent.trim()];
  if (!`${text} `.startsWith(`${sentText} `)) return value;
  const addedText = text.slice(sentText.length);
  return addedText.trim() && addedText;
}

/**
 * Drafts of guests have no owner in their key. They are never saved on the device, and are deleted on sign-out, because
 * the next guest would see them.
 */
export const isGuestDraft = (key: string) => key.startsWith('[]');

const EMPTY_DRAFT: Draft = { form: {} };

export const reducer = reducerOf<DraftState, ActionOf<typeof Actions> | UserDataClearAction>(
  { all: {} },
  {
    DRAFTS_LOADED: ({ all }, { drafts }) => ({ all: { ...drafts, ...all } }),
    USER_DATA_CLEAR: ({ all }) => ({
      all: Object.fromEntries(Object.entries(all).filter(([key]) => !isGuestDraft(key))),
    }),
    DRAFT_CHANGE({ all }, { key, change }) {
      const { form, sentAs, ...flags } = all[key] ?? EMPTY_DRAFT;
      const newSentAs = changesText(change) ? undefined : sentAs;
      return {
        all: { ...all, [key]: { ...flags, form: { ...form, ...change }, sentAs: newSentAs } },
      };
    },
    DRAFT_SET_STATUS(state, { key, mark }) {
      const draft = state.all[key];
      return draft ? { all: { ...state.all, [key]: { ...draft, ...mark } } } : state;
    },
    DRAFT_DELETE(state, { key, sent }) {
      const { [key]: ended, ...others } = state.all;
      if (!ended) return state;
      const sentForm = new Map(Object.entries(sent ?? ended.form));
      const remaining = Object.entries(ended.form).flatMap(([name, value]) => {
        const unsent = textSince(value, sentForm.get(name));
        return unsent ? [[name, unsent]] : [];
      });
      return {
        all: remaining.length
          ? { ...others, [key]: { form: Object.fromEntries(remaining) } }
          : others,
      };
    },
  },
);

export const Selectors = {
  getDraft: ({ all }: DraftState, key: string) => all[key],
};
