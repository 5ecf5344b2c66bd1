import { Database } from '../../storage/Database';
import { fromJson } from '../../storage/json';
import { KeyValue } from '../../storage/KeyValue';
import type { Drafts } from './DraftSlice';

/** Returns the drafts that earlier versions of the app have saved under other keys, together with these old keys. */
export const readDraftsOfOldVersions = (): [oldKey: string, drafts: Drafts][] => [
  ...readDraftsByPrefix('slice.drafts', (_, text) => {
    const forms = Object.entries(fromJson<Record<string, object>>(text) ?? {});
    return Object.fromEntries(forms.map(([key, form]) => [key, { form }]));
  }),
  ...readDraftsByPrefix('journalDraft.', (ownerInBrackets, text) => {
    const form = fromJson<object>(text);
    return form ? { [ownerInBrackets.replace(']', ']journal ')]: { form } } : {};
  }),
  ...readDraftsByPrefix('offlineChat.draft.', (chatKey, text) => {
    const chats = Database.fetchEntities('ChatGroups');
    const { createdBy, groupId } =
      chats.find((each) => chatKey === `${each.createdBy}.${each.groupId}`) ?? {};
    return { [`[${createdBy}]nearby ${groupId}`]: { form: { text } } };
  }),
];

const readDraftsByPrefix = (
  prefix: string,
  toDrafts: (keySuffix: string, text: string) => Drafts,
) =>
  KeyValue.entriesWithPrefix(prefix).map(([keySuffix, text]): [string, Drafts] => [
    prefix + keySuffix,
    toDrafts(keySuffix, text),
  ]);
