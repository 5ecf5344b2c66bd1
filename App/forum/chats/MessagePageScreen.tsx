import { StyleSheet, View } from 'react-native';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useOpening, useSend } from '../../shell/store/hooks';
import { Colors } from '../../shell/theme';
import { OfflineBanner } from '../../widgets/bars/OfflineBanner';
import { ChatList } from './ChatList';

/** The chats as a page of their own: a link in a lesson or a post leads here, past the forum's home. */
export function MessagePageScreen() {
  const send = useSend();
  useOpening(() => {
    send(ActionCreators.forumRecall());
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
