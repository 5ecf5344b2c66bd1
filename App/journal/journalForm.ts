import { Accessors } from '../storage/Accessors';
import { fromJson, toJson } from '../storage/json';
import type { JournalAttachment } from '../storage/records';
import type { OfflineJournal } from '../storage/StoredRecords';
import { nextTimestamp, readLessonDate } from '../storage/serverDate';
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
  /**
   * The user's unsaved draft, if another device has changed the entry since the draft was started. The editor offers to
   * restore it.
   */
  older?: JournalForm;
};

export const entryToForm = (journal?: OfflineJournal): JournalForm => ({
  name: journal?.name ?? '',
  content: journal?.content ?? '',
  attachments: fromJson(journal?.attachments) ?? [],
  removed: [],
});

const serializeContent = ({ name, content, attachments, removed, older }: JournalForm) =>
  toJson([name, content, attachments, removed, older]);

/**
 * Returns the content of the editor: normally the draft. If another device has changed the entry since the draft was
 * started, returns the changed entry, with the draft in `older`.
 */
export function getVisibleForm(journal: OfflineJournal | undefined, draft: Partial<JournalForm>) {
  const form = { ...entryToForm(journal), ...draft };
  const [draftBaseDate, savedDate] = [draft.since, journal?.answeredDate].map(readLessonDate);
  return draftBaseDate && savedDate && savedDate > draftBaseDate
    ? { ...entryToForm(journal), older: form }
    : form;
}

/** Returns the draft after a change, or undefined if it is now the same as the saved entry. */
export function changeDraft(
  journal: OfflineJournal | undefined,
  draft: Partial<JournalForm>,
  change: (form: JournalForm) => Partial<JournalForm>,
): JournalForm | undefined {
  const shown = getVisibleForm(journal, draft);
  const form = { ...shown, ...change(shown), since: journal?.answeredDate };
  return serializeContent(form) === serializeContent(entryToForm(journal)) ? undefined : form;
}

/** Restores the draft in `older`. The text that it replaces becomes the new `older`, and can be restored in turn. */
export const restoreOlderDraft =
  (journal: OfflineJournal | undefined) =>
  ({ older, ...replaced }: JournalForm): Partial<JournalForm> => {
    if (!older) return replaced;
    const entry = entryToForm(journal);
    const olderFiles = [...older.removed, ...older.attachments.flatMap(({ id, uri }) => [id, uri])];
    // Keep files that another device has added to the entry meanwhile.
    const files = entry.attachments.filter(
      ({ id, uri }) =>
        typeof id === 'number' && !olderFiles.includes(id) && !olderFiles.includes(uri),
    );
    return {
      ...older,
      attachments: [...older.attachments, ...files],
      older: serializeContent(replaced) === serializeContent(entry) ? older.older : replaced,
    };
  };

export function toSubmission(
  journal: OfflineJournal | undefined,
  { name, content, attachments: files, removed }: JournalForm,
): JournalSubmission {
  const answeredDate = nextTimestamp(journal?.answeredDate);
  const journalDate =
    (journal && Accessors.Journal.getDate(journal)?.toISOString()) || answeredDate;
  const { extId = null, journalId = null } = journal ?? {};
  return { extId, journalId, name, content, files, removed, answeredDate, journalDate };
}
