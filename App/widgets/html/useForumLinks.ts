import { useMemo } from 'react';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useSend } from '../../shell/store/hooks';
import { Images } from '../../shell/theme';

/** Opens links to the forum inside the app. Use: `<HtmlContent {...useForumLinks()} />`. */
export function useForumLinks() {
  const send = useSend();
  return useMemo(
    () => ({
      toForumTopic(topicId: string) {
        send(ActionCreators.forumSetCurrentOpenTopic(topicId));
        const picture = Images.forum_topic_blue;
        send(ActionCreators.navToForumPostsView('Topic', picture, topicId, topicId));
      },
      toMessage: () => void send(ActionCreators.navToMessage()),
    }),
    [send],
  );
}
