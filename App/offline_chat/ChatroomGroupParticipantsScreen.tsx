import { useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { Colors, Look } from '../shell/theme';
import { EmptySection } from '../widgets/EmptyPage';
import { showAlert } from '../widgets/layers/showAlert';
import { ListRow } from '../widgets/lists/ListRow';
import { Touch } from '../widgets/Touch';
import { textStyles } from '../widgets/textStyles';
import { ContactModalBox } from './ContactModalBox';
import { BROADCAST } from './OfflineChatSlice';
import { PERSONAL_TAB } from './UiChatsSlice';

const NO_CONTACT = { isOpen: false, userId: '', username: '' };

export function ChatroomGroupParticipantsScreen() {
  const send = useSend();
  const users = useRead(StoreSelectors.getOfflineChatActiveGroupUsers);
  const [contact, setContact] = useState(NO_CONTACT);

  async function clearChat() {
    const choice = await showAlert(
      'Clear chat',
      'Clearing chat will remove all group messages permanently. Confirm?',
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'OK', style: 'destructive' },
      ],
    );
    if (choice === 'OK') send(ActionCreators.offlineChatClearChatroomMessagesFromDb(BROADCAST));
  }
  const initiateChat = (userId: string, username: string) => {
    setContact(NO_CONTACT);
    send(ActionCreators.navReplaceToPmChatScreen(userId, username));
    send(ActionCreators.uiChatsSetTabIndex(PERSONAL_TAB));
  };
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <Touch onPress={() => void clearChat()} style={styles.clear}>
        <Text style={[textStyles.strong, styles.clearText]}>Clear chat</Text>
      </Touch>
      <Text role="heading" aria-level={2} style={[textStyles.heading, styles.heading]}>
        {`Participants (${users.length})`}
      </Text>
      {users.length === 0 && (
        <View style={styles.none}>
          <EmptySection icon="users" text="No active participants" />
        </View>
      )}
      {users.map(({ userId, username, userEmail }) => (
        <ListRow
          key={userId}
          title={username ?? userId}
          onPress={
            username && userEmail
              ? () => setContact({ isOpen: true, userId: userEmail, username })
              : undefined
          }
        />
      ))}
      <ContactModalBox
        {...contact}
        onClose={() => setContact(NO_CONTACT)}
        initiateChat={initiateChat}
      />
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: Look.column.read,
  clear: { alignItems: 'flex-start', paddingHorizontal: Look.space.l },
  clearText: { color: Look.errorColor, fontWeight: '700' },
  heading: {
    padding: Look.space.l,
    borderTopWidth: 1,
    borderBottomWidth: 1,
    borderColor: Colors.frost,
  },
  none: { padding: Look.space.l },
});
