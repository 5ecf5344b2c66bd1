import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Images } from '../../shell/theme';
import type { ForumTopic } from '../../storage/records';

/** Returns a function that opens a topic and increases its number of views, unless the user is the topic's author. */
export function useOpenTopic() {
  const send = useSend();
  const userId = useRead(StoreSelectors.getForumUserId);
  return ({ id, user, category }: ForumTopic) => {
    send(ActionCreators.forumSetCurrentOpenTopic(id));
    if (user?.id !== userId) send(ActionCreators.forumIncreaseTopicViewCountAttempt(id));
    const isTopic = category?.slug === 'Topics' || category?.slug === 'PrivateTopics';
    send(
      isTopic
        ? ActionCreators.navToForumPostsView('Topic', Images.forum_topic_blue, id)
        : ActionCreators.navToForumPostsView('Announcement', Images.forum_announcement, id),
    );
  };
}
