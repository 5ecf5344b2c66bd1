import type { ActionOf, CacheClearAction, Handlers } from '../../shell/store/slices';
import { type ForumState, INITIAL_STATE, mergeById } from './ForumState';

/** The fields of the state that are saved on the device, so that the forum can be read offline. */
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

// Limits of the saved copy. The topics and posts that were loaded last come first in their lists, so these are kept.
const MAX_SAVED_TOPICS = 200;
const MAX_SAVED_POSTS = 500;

export const CopyActions = {
  /** Restores the saved copy from the device, unless that is already done. Sent whenever a page of the forum opens. */
  forumRecall: () => ({ type: 'FORUM_RECALL' }) as const,
  forumRecalled: (copy: Partial<ForumCopy>) => ({ type: 'FORUM_RECALLED', copy }) as const,
};

const loadedOrSaved = <Item>(list: Item[], saved: Item[] = []) => (list.length > 0 ? list : saved);

export const COPY_HANDLERS: Handlers<ForumState, ActionOf<typeof CopyActions> | CacheClearAction> =
  {
    // Clear everything, because state that is not saved on the device may also be what makes a page crash.
    CACHE_CLEAR: ({ isRestored, cacheClearCount }) => ({
      ...INITIAL_STATE,
      isRestored,
      cacheClearCount: cacheClearCount + 1,
    }),
    // What has been loaded from the server meanwhile is newer than the saved copy, so it is kept.
    FORUM_RECALLED: (state, { copy }) => ({
      isRestored: true,
      topics: mergeById(copy.topics ?? [], state.topics),
      newestTopics: loadedOrSaved(state.newestTopics, copy.newestTopics),
      highestViewTopics: loadedOrSaved(state.highestViewTopics, copy.highestViewTopics),
      userNewestTopics: loadedOrSaved(state.userNewestTopics, copy.userNewestTopics),
      childNewestTopics: loadedOrSaved(state.childNewestTopics, copy.childNewestTopics),
      latestEditedTopics: loadedOrSaved(state.latestEditedTopics, copy.latestEditedTopics),
      announcements: loadedOrSaved(state.announcements, copy.announcements),
      childAnnouncements: loadedOrSaved(state.childAnnouncements, copy.childAnnouncements),
      posts: mergeById(
        (copy.posts ?? []).filter(({ topic_Id = '' }) => !(topic_Id in state.postsLoaded)),
        state.posts,
      ),
      postsLoaded: { ...copy.postsLoaded, ...state.postsLoaded },
      user: { ...copy.user, ...state.user },
      userSuspensionTime: state.userSuspensionTime ?? copy.userSuspensionTime ?? null,
      reportTypes: loadedOrSaved(state.reportTypes, copy.reportTypes),
      groupChatList: loadedOrSaved(state.groupChatList, copy.groupChatList),
      talks: { ...copy.talks, ...state.talks },
    }),
  };
