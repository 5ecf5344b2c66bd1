import { ActionCreators, type AppAction } from '../../shell/store/ActionCreators';
import type { RootState } from '../../shell/store/RootReducer';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import type { ForumTopic } from '../../storage/records';

type Feed = {
  selector: (state: RootState) => ForumTopic[];
  load: (offset: number, isFullReload?: boolean) => AppAction;
};

/** For each list of topics, the selector that reads the list, and the action that loads a page of it. */
export const feeds = {
  newestTopics: {
    selector: StoreSelectors.getNewestTopics,
    load: ActionCreators.forumNewestTopicsListAttempt,
  },
  highestViewTopics: {
    selector: StoreSelectors.getHighestViewTopics,
    load: ActionCreators.forumHighestViewTopicsListAttempt,
  },
  userNewestTopics: {
    selector: StoreSelectors.getUserNewestTopics,
    load: ActionCreators.forumUserNewestTopicsListAttempt,
  },
  childNewestTopics: {
    selector: StoreSelectors.getChildNewestTopics,
    load: ActionCreators.forumChildNewestTopicsListAttempt,
  },
  announcements: {
    selector: StoreSelectors.getAnnouncements,
    load: ActionCreators.forumAnnouncementListAttempt,
  },
  childAnnouncements: {
    selector: StoreSelectors.getChildAnnouncements,
    load: ActionCreators.forumChildAnnouncementListAttempt,
  },
} satisfies Record<string, Feed>;
export type FeedName = keyof typeof feeds;
