// Reads and writes the chats in the device's database. They are stored by username (`owner`) and not by role, so a user
// has the same chats in all roles.
import { Database } from '../storage/Database';
import type { ChatGroup, ChatMessage } from '../storage/StoredRecords';
import {
  BROADCAST,
  type OfflineChatMessage,
  type OfflineChatPhonebookEntry,
  type OfflineChatRoom,
} from './OfflineChatSlice';

export const PAGE_SIZE = 25;

const AVATAR_COLOURS = [
  '#f9c2cf',
  '#feffdd',
  '#ffe3c6',
  '#ddf9ff',
  '#ffbebc',
  '#f7f7f7',
  '#a5e5a5',
] as const;

const toChatMessage = ({
  packetId,
  message,
  senderId,
  timestamp,
  delivered,
  error,
}: ChatMessage): OfflineChatMessage => ({
  id: packetId,
  message,
  senderId,
  timestamp,
  delivered,
  error,
});

function getOrCreateRoom(owner: string, groupId: string): ChatGroup {
  const newRoom = Database.newOfflineChatGroup(groupId, owner);
  const room = Database.fetchEntity('ChatGroups', newRoom.id);
  if (!room) Database.insertEntity('ChatGroups', newRoom);
  return room ?? newRoom;
}

const fetchRoomMessages = (owner: string, groupId: string) =>
  Database.fetchEntities(
    'ChatMessages',
    { createdBy: owner, groupId },
    { sort: 'timestamp', descending: true },
  );

const fetchMessage = (owner: string, packetId: string) =>
  Database.fetchEntity('ChatMessages', Database.getOfflineChatPK(owner, packetId));

export const ChatHistory = {
  /** Returns all rooms of the user. The broadcast room is created if it doesn't exist yet. */
  loadRooms(owner: string): OfflineChatRoom[] {
    getOrCreateRoom(owner, BROADCAST);
    return Database.fetchEntities('ChatGroups', { createdBy: owner }).map(
      ({ groupId, unreadMessages }) => ({ id: groupId, unreadMessages }),
    );
  },

  loadPhonebook: (owner: string): OfflineChatPhonebookEntry[] =>
    Database.fetchEntities('ChatContacts', { createdBy: owner }).map(
      ({ userId, username, colorCode, bluetoothId }) => ({
        id: userId,
        username,
        colorCode,
        bluetoothId,
      }),
    ),

  /** Returns one page of messages, the newest first, and the total number of messages in the room. */
  loadMessages(owner: string, groupId: string, offset: number) {
    const allMessages = fetchRoomMessages(owner, groupId);
    return {
      messages: allMessages.slice(offset, offset + PAGE_SIZE).map(toChatMessage),
      number: allMessages.length,
    };
  },

  /** Creates the room if it doesn't exist, and marks its messages as read. */
  openRoom(owner: string, groupId: string) {
    const { id } = getOrCreateRoom(owner, groupId);
    Database.updateEntity('ChatGroups', { id, unreadMessages: 0 });
  },

  /** Saves a message. Returns false if the message is already saved, because a Bluetooth mesh may deliver it twice. */
  saveMessage(owner: string, groupId: string, message: OfflineChatMessage, isRead: boolean) {
    if (fetchMessage(owner, message.id)) return false;
    const { id: packetId, error } = message;
    Database.inTransaction(() => {
      const row = Database.newOfflineChatMessage({ ...message, packetId, groupId }, owner);
      Database.insertEntity('ChatMessages', { ...row, error });
      const { id, unreadMessages } = getOrCreateRoom(owner, groupId);
      if (!isRead) {
        Database.updateEntity('ChatGroups', { id, unreadMessages: unreadMessages + 1 });
      }
    });
    return true;
  },

  getMessage: fetchMessage,

  /** Called when the Bluetooth kit has accepted a message. Replaces the message's random id by its packet id. */
  setPacketId(owner: string, id: string, packetId: string) {
    const message = fetchMessage(owner, id);
    if (!message) return;
    const newId = Database.getOfflineChatPK(owner, packetId);
    Database.inTransaction(() => {
      Database.deleteListEntity('ChatMessages', [message]);
      Database.insertEntity('ChatMessages', { ...message, id: newId, packetId, error: false });
    });
  },

  setStatus: ({ id }: ChatMessage, status: { delivered: boolean; error: boolean }) =>
    Database.updateEntity('ChatMessages', { id, ...status }),

  deleteMessage: (message: ChatMessage) => Database.deleteListEntity('ChatMessages', [message]),

  clearRoom(owner: string, groupId: string) {
    Database.inTransaction(() => {
      Database.deleteListEntity('ChatMessages', fetchRoomMessages(owner, groupId));
      ChatHistory.openRoom(owner, groupId);
    });
  },

  /** Saves a contact. The contact gets a new colour if the name or the Bluetooth id has changed. */
  saveContact(
    owner: string,
    contact: Omit<OfflineChatPhonebookEntry, 'colorCode'>,
  ): OfflineChatPhonebookEntry {
    const { id: email, username, bluetoothId } = contact;
    const savedContact = Database.fetchEntity(
      'ChatContacts',
      Database.getOfflineChatPK(owner, email),
    );
    if (savedContact?.username === username && savedContact.bluetoothId === bluetoothId) {
      return { ...contact, colorCode: savedContact.colorCode };
    }
    const colorIndex = Math.floor(Math.random() * AVATAR_COLOURS.length);
    const colorCode = AVATAR_COLOURS[colorIndex] ?? AVATAR_COLOURS[0];
    Database.updateEntity(
      'ChatContacts',
      Database.newOfflineChatContact(email, username, colorCode, bluetoothId, owner),
    );
    return { ...contact, colorCode };
  },
};
