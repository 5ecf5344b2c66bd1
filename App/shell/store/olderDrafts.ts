import { Database } from '../../storage/Database';
import { fromJson } from '../../storage/json';
import { KeyValue } from '../../storage/KeyValue';
import type { Drafts } from './DraftSlice';

/** Returns the drafts that earlier versions of the app have saved under other keys, together with these old keys. */
export const olderDrafts = (): [oldKey: string, drafts: Drafts][] => [
  ...readOldDrafts('slice.drafts', (_, text) => {
    const forms = Object.entries(fromJson<Record<string, object>>(text) ?? {});
    return Object.fromEntries(forms.map(([key, form]) => [key, { form }]));
  }),
  ...readOldDrafts('journalDraft.', (ownerPart, text) => {
    const form = fromJson<object>(text);
    return form ? { [ownerPart.replace(']', ']journal ')]: { form } } : {};
  }),
  ...readOldDrafts('offlineChat.draft.', (chatKey, text) => {
    const chats = Database.fetchEntities('ChatGroups');
    const { createdBy, groupId } =
      chats.find((each) => chatKey === `${each.createdBy}.${each.groupId}`) ?? {};
    return { [`[${createdBy}]nearby ${groupId}`]: { form: { text } } };
  }),
];

const readOldDrafts = (prefix: string, toDrafts: (rest: string, text: string) => Drafts) =>
  KeyValue.entriesWithPrefix(prefix).map(([keySuffix, text]): [string, Drafts] => [
    prefix + keySuffix,
    toDrafts(keySuffix, text),
  ]);
