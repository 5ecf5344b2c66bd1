import { ActionCreators, type AppAction } from '../../shell/store/ActionCreators';
import type { RootState } from '../../shell/store/RootReducer';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import type { ForumTopic } from '../../storage/records';

type Feed = {
  read: (state: RootState) => ForumTopic[];
  load: (offset: number, isAfresh?: boolean) => AppAction;
};

/** For each list of topics: the selector that reads it, and the action that loads it. */
export const feeds = {
  newestTopics: {
    read: StoreSelectors.getNewestTopics,
    load: ActionCreators.forumNewestTopicsListAttempt,
  },
  highestViewTopics: {
    read: StoreSelectors.getHighestViewTopics,
    load: ActionCreators.forumHighestViewTopicsListAttempt,
  },
  userNewestTopics: {
    read: StoreSelectors.getUserNewestTopics,
    load: ActionCreators.forumUserNewestTopicsListAttempt,
  },
  childNewestTopics: {
    read: StoreSelectors.getChildNewestTopics,
    load: ActionCreators.forumChildNewestTopicsListAttempt,
  },
  announcements: {
    read: StoreSelectors.getAnnouncements,
    load: ActionCreators.forumAnnouncementListAttempt,
  },
  childAnnouncements: {
    read: StoreSelectors.getChildAnnouncements,
    load: ActionCreators.forumChildAnnouncementListAttempt,
  },
} satisfies Record<string, Feed>;
export type FeedName = keyof typeof feeds;
