import { ScrollView, StyleSheet, View } from 'react-native';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { Look } from '../shell/theme';
import { Badge } from '../widgets/Badge';
import { EmptyPage } from '../widgets/EmptyPage';
import { Icon } from '../widgets/Icon';
import { ListRow } from '../widgets/lists/ListRow';
import { ContactAvatar } from './ContactAvatar';
import { BROADCAST } from './OfflineChatSlice';

export function PersonalRoomList() {
  const send = useSend();
  const phonebook = useRead(StoreSelectors.getOfflineChatPhonebook);
  const rooms = useRead(StoreSelectors.getOfflineChatChatrooms).filter(
    ({ id }) => id !== BROADCAST,
  );
  if (rooms.length === 0) {
    return (
      <EmptyPage
        icon="message-circle"
        text="It's so lonely - start a conversation with someone now!"
      />
    );
  }
  return (
    <ScrollView contentContainerStyle={styles.list}>
      {rooms.map(({ id, unreadMessages }) => {
        const peer = phonebook.find((entry) => entry.id === id);
        const name = peer?.username ?? id;
        return (
          <ListRow
            key={id}
            title={name}
            isStrong={unreadMessages > 0}
            aria-label={unreadMessages > 0 ? `${name}, ${unreadMessages} unread` : name}
            onPress={() => send(ActionCreators.navToPmChatScreen(id, name))}
            left={<ContactAvatar size={50} username={name} colorCode={peer?.colorCode} />}
            right={
              <View style={styles.right}>
                {unreadMessages > 0 && <Badge count={unreadMessages} />}
                <Icon name="chevron-right" color={Look.iconColor} />
              </View>
            }
          />
        );
      })}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  list: Look.column.read,
  right: { flexDirection: 'row', alignItems: 'center', gap: Look.space.s },
});
