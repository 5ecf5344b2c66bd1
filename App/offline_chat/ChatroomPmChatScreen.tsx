import { useRead } from '../shell/hooks';
import type { ScreenProps } from '../shell/navigation/NavActions';
import { StoreSelectors } from '../shell/StoreSelectors';
import { ChatTalk } from './ChatTalk';

export function ChatroomPmChatScreen({ params: { userId } }: ScreenProps<'chatroomPmChatScreen'>) {
  const users = useRead(StoreSelectors.getOfflineChatActiveGroupUsers);
  const isInRange = users.some(({ userEmail }) => userEmail === userId);
  // A notification may bring another room to the same page: nothing that was typed goes along.
  return <ChatTalk key={userId} groupId={userId} isAway={!isInRange} />;
}
