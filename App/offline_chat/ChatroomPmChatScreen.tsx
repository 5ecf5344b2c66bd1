import type { ScreenProps } from '../shell/navigation/NavActions';
import { useRead } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { ChatConversation } from './ChatConversation';

export function ChatroomPmChatScreen({ params: { userId } }: ScreenProps<'chatroomPmChatScreen'>) {
  const users = useRead(StoreSelectors.getOfflineChatActiveGroupUsers);
  const isInRange = users.some(({ userEmail }) => userEmail === userId);
  // A notification may open another chat on this page. The `key` mounts a new component for each chat, so that no state
  // of the previous chat remains.
  return <ChatConversation key={userId} groupId={userId} isOutOfRange={!isInRange} />;
}
