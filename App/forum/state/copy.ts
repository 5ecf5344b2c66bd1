import type { ActionOf, ForgetAction, Handlers } from '../../shell/store/slices';
import { type ForumState, INITIAL_STATE, mergeById } from './ForumState';

/** The fields of the state that are saved on the device, so that the forum can be read offline. */
const PARTS = [
  'topics',
  'newestTopics',
  'highestViewTopics',
  'userNewestTopics',
  'childNewestTopics',
  'latestEditedTopics',
  'announcements',
  'childAnnouncements',
  'posts',
  'postsLoaded',
  'user',
  'userSuspensionTime',
  'reportTypes',
  'groupChatList',
  'talks',
] as const;

export const partsOf = (state: ForumState) =>
  Object.fromEntries(PARTS.map((part) => [part, state[part]])) as Pick<
    ForumState,
    (typeof PARTS)[number]
  >;

export function copyOf(state: ForumState) {
  const parts = partsOf(state);
  return {
    ...parts,
    topics: parts.topics.slice(0, MOST_TOPICS),
    posts: parts.posts.slice(0, MOST_POSTS),
  };
}
export type ForumCopy = ReturnType<typeof copyOf>;

// Limits of the saved copy. The topics and posts that were loaded last come first in their lists, so these are kept.
const MOST_TOPICS = 200;
const MOST_POSTS = 500;

export const CopyActions = {
  /** Restores the saved copy from the device, unless that is already done. Sent whenever a page of the forum opens. */
  forumRecall: () => ({ type: 'FORUM_RECALL' }) as const,
  forumRecalled: (copy: Partial<ForumCopy>) => ({ type: 'FORUM_RECALLED', copy }) as const,
};

const orElse = <Item>(list: Item[], kept: Item[] = []) => (list.length > 0 ? list : kept);

export const COPY_HANDLERS: Handlers<ForumState, ActionOf<typeof CopyActions> | ForgetAction> = {
  // Clear everything, because state that is not saved on the device may also be what makes a page crash.
  COPIES_FORGET: ({ isRecalled, timesForgotten }) => ({
    ...INITIAL_STATE,
    isRecalled,
    timesForgotten: timesForgotten + 1,
  }),
  // What has been loaded from the server meanwhile is newer than the saved copy, so it is kept.
  FORUM_RECALLED: (state, { copy }) => ({
    isRecalled: true,
    topics: mergeById(copy.topics ?? [], state.topics),
    newestTopics: orElse(state.newestTopics, copy.newestTopics),
    highestViewTopics: orElse(state.highestViewTopics, copy.highestViewTopics),
    userNewestTopics: orElse(state.userNewestTopics, copy.userNewestTopics),
    childNewestTopics: orElse(state.childNewestTopics, copy.childNewestTopics),
    latestEditedTopics: orElse(state.latestEditedTopics, copy.latestEditedTopics),
    announcements: orElse(state.announcements, copy.announcements),
    childAnnouncements: orElse(state.childAnnouncements, copy.childAnnouncements),
    posts: mergeById(
      (copy.posts ?? []).filter(({ topic_Id = '' }) => !(topic_Id in state.postsLoaded)),
      state.posts,
    ),
    postsLoaded: { ...copy.postsLoaded, ...state.postsLoaded },
    user: { ...copy.user, ...state.user },
    userSuspensionTime: state.userSuspensionTime ?? copy.userSuspensionTime ?? null,
    reportTypes: orElse(state.reportTypes, copy.reportTypes),
    groupChatList: orElse(state.groupChatList, copy.groupChatList),
    talks: { ...copy.talks, ...state.talks },
  }),
};
