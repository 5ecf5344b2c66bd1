import type { ActionOf, ForgetAction, Handlers } from '../../shell/store/slices';
import { type ForumState, INITIAL_STATE, mergeById } from './ForumState';

/** What the device keeps of the forum, so that it opens again without a network. */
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

/** The newest stand first. */
const MOST_TOPICS = 200;
const MOST_POSTS = 500;

export const CopyActions = {
  /** A page of the forum opens: what the device has of it comes back, unless it is there already. */
  forumRecall: () => ({ type: 'FORUM_RECALL' }) as const,
  forumRecalled: (copy: Partial<ForumCopy>) => ({ type: 'FORUM_RECALLED', copy }) as const,
};

const orElse = <Item>(list: Item[], kept: Item[] = []) => (list.length > 0 ? list : kept);

export const COPY_HANDLERS: Handlers<ForumState, ActionOf<typeof CopyActions> | ForgetAction> = {
  // What only the screen holds may have broken the page as well.
  COPIES_FORGET: ({ isRecalled, timesForgotten }) => ({
    ...INITIAL_STATE,
    isRecalled,
    timesForgotten: timesForgotten + 1,
  }),
  // Whatever has come from the server meanwhile is newer.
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
