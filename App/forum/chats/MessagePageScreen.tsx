import { StyleSheet, View } from 'react-native';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useMountEffect, useSend } from '../../shell/store/hooks';
import { Colors } from '../../shell/theme';
import { OfflineBanner } from '../../widgets/bars/OfflineBanner';
import { ChatList } from './ChatList';

/**
 * The list of chats as a separate page, opened by links in lessons and posts. Loads the user's forum profile, because
 * the forum's home page, which also loads it, may not have been opened yet.
 */
export function MessagePageScreen() {
  const send = useSend();
  useMountEffect(() => {
    send(ActionCreators.forumRestoreSavedCopy());
    send(ActionCreators.forumGetUserInfoAttempt());
    send(ActionCreators.forumReportTypeListAttempt());
  });
  return (
    <View style={styles.page}>
      <ChatList />
      <OfflineBanner />
    </View>
  );
}

const styles = StyleSheet.create({ page: { flex: 1, backgroundColor: Colors.background } });
