import { useState } from 'react';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { EmptyPage } from '../widgets/EmptyPage';
import { ChatConversation } from './ChatConversation';
import { ContactModalBox } from './ContactModalBox';
import { BROADCAST } from './OfflineChatSlice';
import { PERSONAL_TAB } from './UiChatsSlice';

const NO_CONTACT = { isOpen: false, userId: '', username: '' };

/** The chat room whose messages are sent to all users in Bluetooth range. */
export function BroadcastRoomView() {
  const send = useSend();
  const phonebook = useRead(StoreSelectors.getOfflineChatPhonebook);
  const [contact, setContact] = useState(NO_CONTACT);

  const openContact = (userId: string) => {
    const username = phonebook.find(({ id }) => id === userId)?.username ?? userId;
    setContact({ isOpen: true, userId, username });
  };
  const initiateChat = (userId: string, username: string) => {
    setContact(NO_CONTACT);
    send(ActionCreators.navToPmChatScreen(userId, username));
    // Select the tab with the private chats, so that the user sees the new chat there after going back.
    send(ActionCreators.uiChatsSetTabIndex(PERSONAL_TAB));
  };
  return (
    <>
      <ChatConversation
        groupId={BROADCAST}
        onNamePress={openContact}
        empty={
          <EmptyPage
            icon="messages-square"
            text="It's empty here! Type something to send to everyone!"
          />
        }
      />
      <ContactModalBox
        {...contact}
        onClose={() => setContact(NO_CONTACT)}
        initiateChat={initiateChat}
      />
    </>
  );
}
