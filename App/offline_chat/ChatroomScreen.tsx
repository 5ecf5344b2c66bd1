import { useEffect, useEffectEvent } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { ScreenProps } from '../shell/navigation/NavActions';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { Colors, Look } from '../shell/theme';
import { EmptyPage } from '../widgets/EmptyPage';
import { Spinner } from '../widgets/Spinner';
import { textStyles } from '../widgets/textStyles';
import { BroadcastRoomView } from './BroadcastRoomView';
import { ChatroomTabBar } from './ChatroomTabBar';
import { PersonalRoomList } from './PersonalRoomList';
import { PERSONAL_TAB } from './UiChatsSlice';

/** Bluetooth chat with devices nearby. Runs while this page is open, or on all pages if `initOnStart` is on. */
export function ChatroomScreen({ params }: ScreenProps<'chatroom'>) {
  const send = useSend();
  const openRoom = useEffectEvent(() => {
    const { navToPmChatScreen: room } = params;
    if (room) send(ActionCreators.navToPmChatScreen(room.groupId, room.username));
  });
  useEffect(() => {
    send(ActionCreators.offlineChatEnter());
    openRoom();
    return () => {
      send(ActionCreators.offlineChatLeave());
      send(ActionCreators.uiChatsSetTabIndex(PERSONAL_TAB));
    };
  }, [send]);
  return (
    <View style={styles.page}>
      <Content />
    </View>
  );
}

function Content() {
  const send = useSend();
  const isStarting = useRead(StoreSelectors.getOfflineChatIsStarting);
  const unavailableText = useRead(StoreSelectors.getOfflineChatUnavailableText);
  const error = useRead(StoreSelectors.getOfflineChatError);
  const tabIndex = useRead(StoreSelectors.getUiChatsGetTabIndex);

  if (isStarting) {
    return (
      <View style={styles.starting}>
        <Text style={textStyles.text}>Initializing..</Text>
        <Spinner size="large" />
      </View>
    );
  }
  if (unavailableText) return <EmptyPage icon="bluetooth" text={unavailableText} />;
  if (error) {
    return (
      <EmptyPage
        isFailed
        icon="bluetooth"
        text={error}
        retryText="Retry"
        onRetry={() => send(ActionCreators.offlineChatEnter())}
      />
    );
  }
  return (
    <>
      <ChatroomTabBar
        index={tabIndex}
        onIndexChange={(index) => send(ActionCreators.uiChatsSetTabIndex(index))}
      />
      {tabIndex === PERSONAL_TAB ? <PersonalRoomList /> : <BroadcastRoomView />}
    </>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.background },
  starting: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: Look.space.m },
});
