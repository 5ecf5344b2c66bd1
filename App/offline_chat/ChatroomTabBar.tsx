import { StyleSheet, View } from 'react-native';
import { useRead } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { Colors, Images, Look } from '../shell/theme';
import { Tabs } from '../widgets/bars/Tabs';
import { BROADCAST } from './OfflineChatSlice';
import { BROADCAST_TAB, PERSONAL_TAB } from './UiChatsSlice';

type ChatroomTabBarProps = { index: number; onIndexChange: (index: number) => void };

export function ChatroomTabBar({ index, onIndexChange }: ChatroomTabBarProps) {
  const hasUnreadPersonal = useRead(StoreSelectors.getUiChatsPmUnreadBadge);
  const rooms = useRead(StoreSelectors.getOfflineChatChatrooms);
  const hasUnreadBroadcast = rooms.some(
    ({ id, unreadMessages }) => id === BROADCAST && unreadMessages,
  );
  const { personalMessageActive, personalMessageInactive } = Images;
  const { broadcastMessageActive, broadcastMessageInactive } = Images;
  return (
    <View style={styles.bar}>
      <Tabs
        color="#337AB7"
        selected={index}
        onSelect={onIndexChange}
        tabs={[
          {
            label: 'Personal messages',
            picture: index === PERSONAL_TAB ? personalMessageActive : personalMessageInactive,
            dot: hasUnreadPersonal ? '#f44242' : undefined,
          },
          {
            label: 'Messages to everyone',
            picture: index === BROADCAST_TAB ? broadcastMessageActive : broadcastMessageInactive,
            dot: hasUnreadBroadcast ? '#247FF5' : undefined,
          },
        ]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    width: '90%',
    maxWidth: Look.width.form,
    alignSelf: 'center',
    marginVertical: Look.space.m,
    borderWidth: 1,
    borderColor: Colors.steel,
    borderRadius: Look.radius.round,
    overflow: 'hidden',
  },
});
