import type { ActionOf, CacheClearAction, ReducerHandlers } from '../../shell/store/slices';
import { type ForumState, INITIAL_STATE, mergeById } from './ForumState';

/** The fields of `ForumState` that are saved on the device, so that the forum can be read offline. */
const SAVED_FIELDS = [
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
  'unreadMessageCountByUserId',
  'groupChatList',
  'talks',
] as const;

export const savedFieldsOf = (state: ForumState) =>
  Object.fromEntries(SAVED_FIELDS.map((field) => [field, state[field]])) as Pick<
    ForumState,
    (typeof SAVED_FIELDS)[number]
  >;

export function savedCopyOf(state: ForumState) {
  const fields = savedFieldsOf(state);
  return {
    ...fields,
    topics: fields.topics.slice(0, MAX_SAVED_TOPICS),
    posts: fields.posts.slice(0, MAX_SAVED_POSTS),
  };
}
export type ForumCopy = ReturnType<typeof savedCopyOf>;

// Maximum numbers of topics and posts that are saved on the device. The lists begin with the items that were loaded
// last, so the oldest items are left out.
const MAX_SAVED_TOPICS = 200;
const MAX_SAVED_POSTS = 500;

export const SavedCopyActions = {
  /** Restores the forum's saved data from the device, unless it is already restored. Sent when a forum page opens. */
  forumRestoreSavedCopy: () => ({ type: 'FORUM_RESTORE_SAVED_COPY' }) as const,
  forumSavedCopyRestored: (copy: Partial<ForumCopy>) =>
    ({ type: 'FORUM_SAVED_COPY_RESTORED', copy }) as const,
};

const preferLoaded = <Item>(list: Item[], saved: Item[] = []) => (list.length > 0 ? list : saved);

export const SAVED_COPY_HANDLERS: ReducerHandlers<
  ForumState,
  ActionOf<typeof SavedCopyActions> | CacheClearAction
> = {
  // Clear all loaded data, not only the saved fields: any of it may be malformed and have made a page crash.
  CACHE_CLEAR: ({ isRestored, cacheClearCount }) => ({
    ...INITIAL_STATE,
    isRestored,
    cacheClearCount: cacheClearCount + 1,
  }),
  // If the server has replied before the saved copy was restored, keep the server's data, because it is newer.
  FORUM_SAVED_COPY_RESTORED: (state, { copy }) => ({
    isRestored: true,
    topics: mergeById(copy.topics ?? [], state.topics),
    newestTopics: preferLoaded(state.newestTopics, copy.newestTopics),
    highestViewTopics: preferLoaded(state.highestViewTopics, copy.highestViewTopics),
    userNewestTopics: preferLoaded(state.userNewestTopics, copy.userNewestTopics),
    childNewestTopics: preferLoaded(state.childNewestTopics, copy.childNewestTopics),
    latestEditedTopics: preferLoaded(state.latestEditedTopics, copy.latestEditedTopics),
    announcements: preferLoaded(state.announcements, copy.announcements),
    childAnnouncements: preferLoaded(state.childAnnouncements, copy.childAnnouncements),
    posts: mergeById(
      (copy.posts ?? []).filter(({ topic_Id = '' }) => !(topic_Id in state.postsLoaded)),
      state.posts,
    ),
    postsLoaded: { ...copy.postsLoaded, ...state.postsLoaded },
    user: { ...copy.user, ...state.user },
    userSuspensionTime: state.userSuspensionTime ?? copy.userSuspensionTime ?? null,
    reportTypes: preferLoaded(state.reportTypes, copy.reportTypes),
    unreadMessageCountByUserId:
      state.unreadMessageCountByUserId || (copy.unreadMessageCountByUserId ?? 0),
    groupChatList: preferLoaded(state.groupChatList, copy.groupChatList),
    talks: { ...copy.talks, ...state.talks },
  }),
};
