import { useEffect, useEffectEvent } from 'react';
import { ScrollView, StyleSheet, Text } from 'react-native';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { useRequestStatus } from '../../shell/store/usePendingRequest';
import { Images, Look } from '../../shell/theme';
import { Accessors } from '../../storage/Accessors';
import { EmptyPage } from '../../widgets/EmptyPage';
import { PullToRefresh } from '../../widgets/lists/PullToRefresh';
import { OfflineImage } from '../../widgets/OfflineImage';
import { PageSpinner } from '../../widgets/Spinner';
import { textStyles } from '../../widgets/textStyles';
import { GENERIC_ERROR } from '../texts';
import { ForumProfileView } from './ForumProfileView';
import { fullNameOf } from './PersonPicture';

const OFFLINE_TEXT = 'Your activity needs a connection. It appears here as soon as you are online.';

export function ForumMyActivityTab() {
  const send = useSend();
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const profile = useRead(StoreSelectors.getUserProfile);
  const user = useRead(StoreSelectors.getForumUserInfo);
  const topics = useRead(StoreSelectors.getLatestEditedTopics);
  const { isLoading } = useRequestStatus('FORUM_TOPICS_LIST_LATEST_EDITED_TOPICS_ATTEMPT');
  const { problem } = useRequestStatus('FORUM_GET_USER_INFO_ATTEMPT');
  const load = () => {
    send(ActionCreators.forumGetUserInfoAttempt());
    send(ActionCreators.forumLatestEditedTopicsListAttempt());
  };
  const reload = useEffectEvent(load);
  useEffect(() => reload(), [isOnline]);

  if (!user.id) {
    if (!isOnline) return <EmptyPage icon="wifi-off" text={OFFLINE_TEXT} />;
    return problem ? <EmptyPage isFailed text={GENERIC_ERROR} onRetry={load} /> : <PageSpinner />;
  }
  return (
    <ScrollView
      refreshControl={<PullToRefresh refreshing={isLoading} onRefresh={load} />}
      contentContainerStyle={styles.page}
    >
      <OfflineImage
        source={{ uri: Accessors.UserProfile.getImagePath(profile) }}
        offlineSource={Images.avatar}
        style={styles.picture}
        aria-hidden
      />
      <Text role="heading" aria-level={2} style={styles.name}>
        {fullNameOf(user)}
      </Text>
      <Text style={styles.posts}>
        <Text style={textStyles.strong}>{user.numberOfPosts ?? 0}</Text> POSTS
      </Text>
      <ForumProfileView userInfo={user} topics={topics} />
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, ...Look.column.read, paddingVertical: Look.space.l },
  picture: { width: 80, height: 80, borderRadius: 40, alignSelf: 'center' },
  name: { ...textStyles.name, textAlign: 'center', marginTop: Look.space.s },
  posts: { ...textStyles.small, textAlign: 'center', marginBottom: Look.space.m },
});
