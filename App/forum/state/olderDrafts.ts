import type { Drafts } from '../../shell/store/DraftSlice';
import { RequestKeys } from '../requestKeys';
import type { FileToUpload } from './ForumState';
import type { ForumCopy } from './savedCopy';

type OlderForms = Record<string, { sentAs?: string; files?: FileToUpload[] }>;
/**
 * Drafts that older versions of the app have saved on the device: `topicDrafts` by category, `commentDrafts` by the id
 * of a topic or chat, and `unsentFiles` by the id of a post.
 */
export type OlderDrafts = {
  topicDrafts?: OlderForms;
  commentDrafts?: OlderForms;
  unsentFiles?: Record<string, FileToUpload[]>;
};

export function convertOlderDrafts(
  { topicDrafts = {}, commentDrafts = {}, unsentFiles = {} }: OlderDrafts,
  { topics = [], announcements = [], groupChatList = [], user }: Partial<ForumCopy> = {},
  draftKeyOf: (requestKey: string) => string,
): Drafts {
  const topicIds = new Set([...topics, ...announcements].map(({ id }) => id));
  const conversationKeyOf = (id: string) => {
    const chat = groupChatList.find((each) => each.id === id);
    const chatUsers = [chat?.user, ...(chat?.users ?? [])];
    const otherUser = chatUsers.find((person) => person && person.id !== user?.id);
    return (chat?.category?.slug === 'PrivateChat' && otherUser?.id) || id;
  };
  /**
   * Returns the keys for a draft in `commentDrafts`. If its id is neither a known topic nor a known chat, the draft may
   * belong to either. It is then saved under both keys, and found by the page that has this id.
   */
  const requestKeysFor = (id: string) => {
    if (topicIds.has(id)) return [RequestKeys.comment(id)];
    const isChat = groupChatList.some((each) => each.id === id);
    return isChat
      ? [RequestKeys.chat(conversationKeyOf(id))]
      : [RequestKeys.comment(id), RequestKeys.chat(id)];
  };
  const forms: (readonly [string, OlderForms[string]])[] = [
    ...Object.entries(topicDrafts).map(
      ([category, form]) => [RequestKeys.newTopic(category), form] as const,
    ),
    ...Object.entries(commentDrafts).flatMap(([id, form]) =>
      requestKeysFor(id).map((requestKey) => [requestKey, form] as const),
    ),
    ...Object.entries(unsentFiles).map(
      ([id, files]) => [RequestKeys.files(id), { files }] as const,
    ),
  ];
  const drafts = forms.map(([requestKey, { sentAs, ...form }]) => [
    draftKeyOf(requestKey),
    { form, sentAs },
  ]);
  return Object.fromEntries(drafts);
}
