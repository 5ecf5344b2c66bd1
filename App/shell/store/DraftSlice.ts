import { type ActionOf, reducerOf, type UserDataClearAction } from './slices';

export type Draft<Form = object> = {
  form: Form;
  /** Idempotency key, by which the server recognises a resend. Undefined if the current text was not sent yet. */
  sentAs?: string;
  /**
   * True if a queued job will send the text. The open form still shows the draft, but the draft is no longer saved on
   * the device, because the job is.
   */
  isQueued?: boolean;
  /** True if the last request with this draft has failed. The draft is then kept when the form closes. */
  isRefused?: boolean;
};
export type Drafts = Partial<Record<string, Draft>>;

/**
 * Text that was typed but not sent, for all roles that have used this device. `getDraftKey` returns the keys. A draft
 * is saved on the device from the first letter until its text was sent or is part of a queued job.
 */
export type DraftState = { all: Drafts };

export const Actions = {
  /**
   * Adds the drafts from the database to the store. Drafts that are already in the store are newer, so they are kept.
   */
  draftsLoaded: (drafts: Drafts) => ({ type: 'DRAFTS_LOADED', drafts }) as const,
  draftChange: (key: string, change: object) => ({ type: 'DRAFT_CHANGE', key, change }) as const,
  draftSetStatus: (key: string, status: Omit<Draft, 'form'>) =>
    ({ type: 'DRAFT_SET_STATUS', key, status }) as const,
  /** Deletes a draft. Pass the sent form as `sent` to keep the text that was typed after sending. */
  draftDelete: (key: string, sent?: object) => ({ type: 'DRAFT_DELETE', key, sent }) as const,
};

/**
 * Changes to these fields keep the draft's idempotency key. A change to any other field deletes the key: otherwise, the
 * server would take the new text for a resend of the old text, and ignore it.
 */
const FILE_FIELDS = ['files', 'topicImage', 'ImagePath'];
const hasTextChange = (change: object) =>
  Object.keys(change).some((name) => !FILE_FIELDS.includes(name));

/**
 * Returns the part of a field that was not sent. If the user has only added text at the end, that is the added text.
 * Otherwise, it is the whole new value, or undefined if nothing has changed.
 */
function unsentPart(value: unknown, sent: unknown) {
  if (value === sent) return undefined;
  if (typeof value !== 'string' || typeof sent !== 'string') return value;
  const [text, sentText] = [value.trimStart(), sent.trim()];
  if (!`${text} `.startsWith(`${sentText} `)) return value;
  const addedText = text.slice(sentText.length);
  return addedText.trim() && addedText;
}

/**
 * Guests have no role or username, so the owner in the key of their drafts is empty. These drafts are never saved on
 * the device, and `userDataClear` deletes them, because the next guest would see them.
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
      const newSentAs = hasTextChange(change) ? undefined : sentAs;
      return {
        all: { ...all, [key]: { ...flags, form: { ...form, ...change }, sentAs: newSentAs } },
      };
    },
    DRAFT_SET_STATUS(state, { key, status }) {
      const draft = state.all[key];
      return draft ? { all: { ...state.all, [key]: { ...draft, ...status } } } : state;
    },
    DRAFT_DELETE(state, { key, sent }) {
      const { [key]: deletedDraft, ...others } = state.all;
      if (!deletedDraft) return state;
      const sentForm = new Map(Object.entries(sent ?? deletedDraft.form));
      const remaining = Object.entries(deletedDraft.form).flatMap(([name, value]) => {
        const unsent = unsentPart(value, sentForm.get(name));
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
