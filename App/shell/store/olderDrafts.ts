import { Database } from '../../storage/Database';
import { fromJson } from '../../storage/json';
import { KeyValue } from '../../storage/KeyValue';
import type { Drafts } from './DraftSlice';

/** Returns the drafts that earlier versions of the app have saved under other keys, together with these old keys. */
export const olderDrafts = (): [place: string, drafts: Drafts][] => [
  ...readEntries('slice.drafts', (_, text) => {
    const forms = Object.entries(fromJson<Record<string, object>>(text) ?? {});
    return Object.fromEntries(forms.map(([key, form]) => [key, { form }]));
  }),
  ...readEntries('journalDraft.', (entry, text) => {
    const form = fromJson<object>(text);
    return form ? { [entry.replace(']', ']journal ')]: { form } } : {};
  }),
  ...readEntries('offlineChat.draft.', (chatKey, text) => {
    const chats = Database.fetchEntities('ChatGroups');
    const { createdBy, groupId } =
      chats.find((each) => chatKey === `${each.createdBy}.${each.groupId}`) ?? {};
    return { [`[${createdBy}]nearby ${groupId}`]: { form: { text } } };
  }),
];

const readEntries = (prefix: string, read: (rest: string, text: string) => Drafts) =>
  KeyValue.withPrefix(prefix).map(([rest, text]): [string, Drafts] => [
    prefix + rest,
    read(rest, text),
  ]);
