import { Accessors } from '../storage/Accessors';
import { fromJson, toJson } from '../storage/json';
import type { JournalAttachment } from '../storage/records';
import type { OfflineJournal } from '../storage/StoredRecords';
import { dateAfter, readLessonDate } from '../storage/serverDate';
import type { JournalSubmission } from '../storage/submissions';

/** The content of the journal's editor. It contains the whole entry, not only the changes. */
export type JournalForm = {
  name: string;
  content: string;
  attachments: JournalAttachment[];
  /** Server ids of the removed files. They are deleted on the server when the entry is saved. */
  removed: number[];
  /** Date of the saved entry that the user started to edit; undefined for a new entry. */
  since?: string;
  /** An unsaved draft, if the entry was changed on another device since. The editor offers to restore it. */
  older?: JournalForm;
};

export const formOf = (journal?: OfflineJournal): JournalForm => ({
  name: journal?.name ?? '',
  content: journal?.content ?? '',
  attachments: fromJson(journal?.attachments) ?? [],
  removed: [],
});

const wordsOf = ({ name, content, attachments, removed, older }: JournalForm) =>
  toJson([name, content, attachments, removed, older]);

/**
 * Returns what the editor shows: normally the draft. If the entry was changed on another device since, returns the new
 * entry, with the draft in `older`.
 */
export function shownIn(journal: OfflineJournal | undefined, draft: Partial<JournalForm>) {
  const form = { ...formOf(journal), ...draft };
  const [begun, saved] = [draft.since, journal?.answeredDate].map(readLessonDate);
  return begun && saved && saved > begun ? { ...formOf(journal), older: form } : form;
}

/** Returns the draft after a change, or undefined if it is now the same as the saved entry. */
export function changedIn(
  journal: OfflineJournal | undefined,
  draft: Partial<JournalForm>,
  change: (form: JournalForm) => Partial<JournalForm>,
): JournalForm | undefined {
  const shown = shownIn(journal, draft);
  const form = { ...shown, ...change(shown), since: journal?.answeredDate };
  return wordsOf(form) === wordsOf(formOf(journal)) ? undefined : form;
}

/** Restores the earlier draft. The text that it replaces can then be restored in turn. */
export const restoreIn =
  (journal: OfflineJournal | undefined) =>
  ({ older, ...typed }: JournalForm): Partial<JournalForm> => {
    if (!older) return typed;
    const entry = formOf(journal);
    const known = [...older.removed, ...older.attachments.flatMap(({ id, uri }) => [id, uri])];
    // Keep files that another device has added to the entry meanwhile.
    const files = entry.attachments.filter(
      ({ id, uri }) => typeof id === 'number' && !known.includes(id) && !known.includes(uri),
    );
    return {
      ...older,
      attachments: [...older.attachments, ...files],
      older: wordsOf(typed) === wordsOf(entry) ? older.older : typed,
    };
  };

export function submissionOf(
  journal: OfflineJournal | undefined,
  { name, content, attachments: files, removed }: JournalForm,
): JournalSubmission {
  const answeredDate = dateAfter(journal?.answeredDate);
  const journalDate =
    (journal && Accessors.Journal.getDate(journal)?.toISOString()) || answeredDate;
  const { extId = null, journalId = null } = journal ?? {};
  return { extId, journalId, name, content, files, removed, answeredDate, journalDate };
}
