import type { ImageSourcePropType } from 'react-native';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useSend } from '../../shell/store/hooks';
import { Colors } from '../../shell/theme';
import { BackButton } from '../../widgets/BarButton';
import { NavBar } from '../../widgets/NavBar';

type Props = { title?: string; image?: ImageSourcePropType; prevTopic?: { topicId: string } };

export function PostsNavBar({ title, image, prevTopic }: Props) {
  const send = useSend();

  /** Back to the topic whose link led here, with what was written there meanwhile. */
  const goBack = () => {
    if (prevTopic) {
      const { topicId } = prevTopic;
      send(ActionCreators.forumSetCurrentOpenTopic(topicId));
      send(ActionCreators.forumGetTopicDetailAttempt(topicId));
      send(ActionCreators.forumGetTopicPostsAttempt(topicId, 0));
    }
    send(ActionCreators.navBack());
  };
  return (
    <NavBar
      left={<BackButton onPress={goBack} color={Colors.white} />}
      title={title}
      picture={image}
      color={Colors.forumThemeBlue}
      ink={Colors.white}
    />
  );
}
