import type { Drafts } from '../../shell/store/DraftSlice';
import { Thing } from '../things';
import type { ForumCopy } from './copy';
import type { SentFile } from './ForumState';

type Forms = Record<string, { sentAs?: string; files?: SentFile[] }>;
/** As a device holds them from the time when the forum had its own: by category, by topic or chat, and by comment. */
export type OlderDrafts = {
  topicDrafts?: Forms;
  commentDrafts?: Forms;
  unsentFiles?: Record<string, SentFile[]>;
};

export function olderDraftsOf(
  { topicDrafts = {}, commentDrafts = {}, unsentFiles = {} }: OlderDrafts,
  { topics = [], announcements = [], groupChatList = [], user }: Partial<ForumCopy> = {},
  keyOf: (thing: string) => string,
): Drafts {
  const known = new Set([...topics, ...announcements].map(({ id }) => id));
  const talkOf = (id: string) => {
    const chat = groupChatList.find((each) => each.id === id);
    const people = [chat?.user, ...(chat?.users ?? [])];
    const other = people.find((person) => person && person.id !== user?.id);
    return (chat?.category?.slug === 'PrivateChat' && other?.id) || id;
  };
  /** What the device does not list may be a topic, or somebody to write to: only the right page will ask for it. */
  const thingsBy = (id: string) => {
    if (known.has(id)) return [Thing.comment(id)];
    const isChat = groupChatList.some((each) => each.id === id);
    return isChat ? [Thing.chat(talkOf(id))] : [Thing.comment(id), Thing.chat(id)];
  };
  const forms: (readonly [string, Forms[string]])[] = [
    ...Object.entries(topicDrafts).map(([of, form]) => [Thing.newTopic(of), form] as const),
    ...Object.entries(commentDrafts).flatMap(([id, form]) =>
      thingsBy(id).map((thing) => [thing, form] as const),
    ),
    ...Object.entries(unsentFiles).map(([id, files]) => [Thing.files(id), { files }] as const),
  ];
  const drafts = forms.map(([thing, { sentAs, ...form }]) => [keyOf(thing), { form, sentAs }]);
  return Object.fromEntries(drafts);
}
