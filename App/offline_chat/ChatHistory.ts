// What the device keeps of the chats. All of it belongs to the signed-in user by name, in whatever role.
import { Database } from '../storage/Database';
import type { ChatGroup, ChatMessage } from '../storage/StoredRecords';
import {
  BROADCAST,
  type OfflineChatMessage,
  type OfflineChatPhonebookEntry,
  type OfflineChatRoom,
} from './OfflineChatSlice';

export const PAGE = 25;

const AVATAR_COLOURS = [
  '#f9c2cf',
  '#feffdd',
  '#ffe3c6',
  '#ddf9ff',
  '#ffbebc',
  '#f7f7f7',
  '#a5e5a5',
] as const;

const shown = ({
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

/** The room's row, made when there is none. */
function storedRoom(owner: string, groupId: string): ChatGroup {
  const made = Database.newOfflineChatGroup(groupId, owner);
  const room = Database.fetchEntity('ChatGroups', made.id);
  if (!room) Database.insertEntity('ChatGroups', made);
  return room ?? made;
}

const roomMessages = (owner: string, groupId: string) =>
  Database.fetchEntities(
    'ChatMessages',
    { createdBy: owner, groupId },
    { sort: 'timestamp', descending: true },
  );

const storedMessage = (owner: string, packetId: string) =>
  Database.fetchEntity('ChatMessages', Database.getOfflineChatPK(owner, packetId));

export const ChatHistory = {
  /** Everybody's room is always there, and comes first. */
  loadRooms(owner: string): OfflineChatRoom[] {
    storedRoom(owner, BROADCAST);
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

  /** A page of a room, the newest first, and how many messages there are in all. */
  loadMessages(owner: string, groupId: string, from: number) {
    const all = roomMessages(owner, groupId);
    return { messages: all.slice(from, from + PAGE).map(shown), number: all.length };
  },

  /** Opening a room makes it, and everything in it is read. */
  openRoom(owner: string, groupId: string) {
    const { id } = storedRoom(owner, groupId);
    Database.updateEntity('ChatGroups', { id, unreadMessages: 0 });
  },

  /** Answers false for a message that is there already: a mesh may bring one twice. */
  keepMessage(owner: string, groupId: string, message: OfflineChatMessage, isRead: boolean) {
    if (storedMessage(owner, message.id)) return false;
    const { id: packetId, error } = message;
    Database.inTransaction(() => {
      const row = Database.newOfflineChatMessage({ ...message, packetId, groupId }, owner);
      Database.insertEntity('ChatMessages', { ...row, error });
      const { id, unreadMessages } = storedRoom(owner, groupId);
      if (!isRead) {
        Database.updateEntity('ChatGroups', { id, unreadMessages: unreadMessages + 1 });
      }
    });
    return true;
  },

  message: storedMessage,

  /** The kit has taken it, and calls it by this packet from now on. */
  setPacket(owner: string, id: string, packetId: string) {
    const message = storedMessage(owner, id);
    if (!message) return;
    const key = Database.getOfflineChatPK(owner, packetId);
    Database.inTransaction(() => {
      Database.deleteListEntity('ChatMessages', [message]);
      Database.insertEntity('ChatMessages', { ...message, id: key, packetId, error: false });
    });
  },

  setStatus: ({ id }: ChatMessage, status: { delivered: boolean; error: boolean }) =>
    Database.updateEntity('ChatMessages', { id, ...status }),

  deleteMessage: (message: ChatMessage) => Database.deleteListEntity('ChatMessages', [message]),

  clearRoom(owner: string, groupId: string) {
    Database.inTransaction(() => {
      Database.deleteListEntity('ChatMessages', roomMessages(owner, groupId));
      ChatHistory.openRoom(owner, groupId);
    });
  },

  /** Whoever comes with a new name or a new id in the kit is stored again, and gets a new colour. */
  keepContact(
    owner: string,
    contact: Omit<OfflineChatPhonebookEntry, 'colorCode'>,
  ): OfflineChatPhonebookEntry {
    const { id: email, username, bluetoothId } = contact;
    const known = Database.fetchEntity('ChatContacts', Database.getOfflineChatPK(owner, email));
    if (known?.username === username && known.bluetoothId === bluetoothId) {
      return { ...contact, colorCode: known.colorCode };
    }
    const drawn = Math.floor(Math.random() * AVATAR_COLOURS.length);
    const colorCode = AVATAR_COLOURS[drawn] ?? AVATAR_COLOURS[0];
    Database.updateEntity(
      'ChatContacts',
      Database.newOfflineChatContact(email, username, colorCode, bluetoothId, owner),
    );
    return { ...contact, colorCode };
  },
};
