import { Database } from '../../storage/Database';
import { fromJson } from '../../storage/json';
import { KeyValue } from '../../storage/KeyValue';
import type { Drafts } from './DraftSlice';

/** Drafts that earlier versions of the app have saved under other keys, each with its old key. */
export const olderDrafts = (): [place: string, drafts: Drafts][] => [
  ...found('slice.drafts', (_, text) => {
    const forms = Object.entries(fromJson<Record<string, object>>(text) ?? {});
    return Object.fromEntries(forms.map(([key, form]) => [key, { form }]));
  }),
  ...found('journalDraft.', (entry, text) => {
    const form = fromJson<object>(text);
    return form ? { [entry.replace(']', ']journal ')]: { form } } : {};
  }),
  ...found('offlineChat.draft.', (room, text) => {
    const rooms = Database.fetchEntities('ChatGroups');
    const { createdBy, groupId } =
      rooms.find((each) => room === `${each.createdBy}.${each.groupId}`) ?? {};
    return { [`[${createdBy}]nearby ${groupId}`]: { form: { text } } };
  }),
];

const found = (beginning: string, read: (rest: string, text: string) => Drafts) =>
  KeyValue.under(beginning).map(([rest, text]): [string, Drafts] => [
    beginning + rest,
    read(rest, text),
  ]);
