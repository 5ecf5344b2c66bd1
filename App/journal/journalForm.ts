import { Accessors } from '../storage/Accessors';
import { fromJson, toJson } from '../storage/json';
import type { JournalAttachment } from '../storage/records';
import type { OfflineJournal } from '../storage/StoredRecords';
import { dateAfter, readLessonDate } from '../storage/serverDate';
import type { JournalSubmission } from '../storage/submissions';

/** What is written in the journal's editor: the whole entry, as it will be. */
export type JournalForm = {
  name: string;
  content: string;
  attachments: JournalAttachment[];
  /** Files that the server still has, by their ids there: they go when the entry is saved. */
  removed: number[];
  /** When the entry was saved with which this began. */
  since?: string;
  /** Unsaved words that are older than the entry: it was changed elsewhere after they were written. */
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

/** What the editor shows: the draft, or an entry that was changed elsewhere since, and offers the draft. */
export function shownIn(journal: OfflineJournal | undefined, draft: Partial<JournalForm>) {
  const form = { ...formOf(journal), ...draft };
  const [begun, saved] = [draft.since, journal?.answeredDate].map(readLessonDate);
  return begun && saved && saved > begun ? { ...formOf(journal), older: form } : form;
}

/** The draft after a change; none when the entry is as it was. */
export function changedIn(
  journal: OfflineJournal | undefined,
  draft: Partial<JournalForm>,
  change: (form: JournalForm) => Partial<JournalForm>,
): JournalForm | undefined {
  const shown = shownIn(journal, draft);
  const form = { ...shown, ...change(shown), since: journal?.answeredDate };
  return wordsOf(form) === wordsOf(formOf(journal)) ? undefined : form;
}

/** Back to the older words. What was typed since they were offered is offered in their place. */
export const restoreIn =
  (journal: OfflineJournal | undefined) =>
  ({ older, ...typed }: JournalForm): Partial<JournalForm> => {
    if (!older) return typed;
    const entry = formOf(journal);
    const known = [...older.removed, ...older.attachments.flatMap(({ id, uri }) => [id, uri])];
    // Files that another device has put into the entry meanwhile.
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
