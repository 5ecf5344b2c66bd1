import { appendFile } from '../../platform/formFile';
import { getExtFromName, getMimeTypeFromExt, getNameFromPath } from '../../platform/Utils';
import type { ForumApi } from '../../services/ForumApi';
import { ActionCreators } from '../../shell/store/ActionCreators';
import {
  handleLatest,
  handleOneAtATime,
  put,
  select,
  until,
  whileUserStays,
} from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import type { AttachedFile } from '../../widgets/attachments/AttachedFile';
import { ask, refuse, SUSPENDED, suspend, suspensionIn } from './ask';
import { changes, isDone, loads } from './request';

const PAUSE = 5000;
const NO_CHAT = 'Error. This chat no longer exist';
const NOT_SENT = 'Unable to send message. Please try again later.';

const addFile = (form: FormData, field: string, { uri, path }: AttachedFile) => {
  const name = getNameFromPath(path);
  return appendFile(form, field, { uri, name, type: getMimeTypeFromExt(getExtFromName(name)) });
};

/** Whether two people have a chat already. If not, the room goes on with the other's id, and begins one. */
const watchPrivateChat = (api: ForumApi) =>
  function* watchForumGetChatsByUserId() {
    // Another room that is opened meanwhile would get this chat's messages.
    const end = 'FORUM_GET_ALL_MESSAGES_BY_CHAT_ID_RESET';
    yield* handleLatest(
      'FORUM_GET_CHAT_LIST_BY_USER_ID_ATTEMPT',
      until(end, function* ({ to, offset }) {
        const fail = () => ActionCreators.forumGetChatListByUserIdFailure({ id: to });
        const reply = yield* ask({
          send: ({ forumUserId, who }) =>
            api.getForumChatsByUserId(forumUserId, to, offset, ...who),
          fail,
          pause: PAUSE,
          asMember: true,
        });
        if (!reply) return;
        if (reply.ok && reply.data?.id) {
          const chat = reply.data;
          yield* put(ActionCreators.forumGetMessagesByChatIdAttempt(chat.id, 0));
          yield* put(ActionCreators.forumGetChatListByUserIdSuccess(chat, offset, false));
        } else if (reply.ok || reply.status === 404) yield* put(fail());
        else yield* refuse(fail());
      }),
    );
  };

const watchSend = (api: ForumApi) =>
  function* watchForumGroupChatSendMessage() {
    yield* handleOneAtATime(
      'FORUM_GROUP_CHAT_SEND_MESSAGE_ATTEMPT',
      whileUserStays(function* ({ data, draft }) {
        // By its date the service knows a message that it has: the draft keeps it until the answer is here.
        const { sentAs: createdDate = data.createdDate } = yield* select(
          StoreSelectors.getForumCommentDraft,
          draft,
        );
        yield* put(ActionCreators.forumChangeCommentDraft(draft, { sentAs: createdDate }));
        const message = { ...data, createdDate };
        const fail = ActionCreators.forumGroupChatSendMessageFailure;
        const send = message.CreatePrivateChat
          ? api.forumCreatePrivateChat
          : api.forumGroupChatSendMessage;
        const reply = yield* ask({
          send: ({ schoolId, accountId, forumUserId, who }) =>
            send({ ...message, schoolId, accountId, from: forumUserId }, ...who),
          fail,
          lost: NOT_SENT,
          pause: PAUSE,
          isWish: true,
          asMember: true,
        });
        if (!reply) return;
        if (isDone(reply)) {
          yield* put(
            ActionCreators.forumGroupChatSendMessageSuccess(reply.data, draft, data.content),
          );
          return;
        }
        if (suspensionIn(reply)) yield* suspend(fail(), SUSPENDED);
        else yield* refuse(fail(), reply.status < 500 ? NO_CHAT : NOT_SENT);
      }),
    );
  };

/** The online chats: nothing of them waits for the network. */
export const ChatFlows = (api: ForumApi) => [
  loads('FORUM_GET_ALL_GROUP_CHAT_ATTEMPT', {
    send: ({ forumUserId, who }) => api.getForumGroupChatList(forumUserId, ...who),
    succeed: ActionCreators.forumGetAllGroupChatSuccess,
    fail: ActionCreators.forumGetAllGroupChatFailure,
    lost: 'Unable to fetch group chat list. Please try again later.',
    asMember: true,
  }),
  loads('FORUM_GET_ALL_MESSAGES_BY_CHAT_ID_ATTEMPT', {
    send: ({ take, who }, { chatId, offset }) =>
      api.getForumMessagesByChatId(chatId, offset, take, ...who),
    succeed: (page, { chatId, offset }, take) =>
      ActionCreators.forumGetMessagesByChatIdSuccess(
        page,
        offset,
        (page?.length ?? 0) < take,
        chatId,
      ),
    fail: ActionCreators.forumGetMessagesByChatIdFailure,
    lost: 'Unable to fetch chat details. Please try again later.',
    // A room that is opened begins with it, and does not get the messages of the one before.
    end: 'FORUM_GET_ALL_MESSAGES_BY_CHAT_ID_RESET',
  }),
  watchPrivateChat(api),
  watchSend(api),

  changes('FORUM_CREATE_GROUP_CHAT_ATTEMPT', {
    send: async ({ schoolId, accountId, forumUserId, who }, { selectedData }) => {
      const { Title, Content, GroupImageFile, To } = selectedData;
      const form = new FormData();
      form.append('Title', Title);
      form.append('Content', Content);
      if (GroupImageFile) await addFile(form, 'GroupImageFile', GroupImageFile);
      else form.append('GroupImageFile', 'null');
      for (const user of To) form.append('To[]', user);
      form.append('SchoolId', String(schoolId));
      form.append('AccountId', String(accountId));
      form.append('From', forumUserId);
      return api.createGroupChat(form, ...who);
    },
    succeed: ActionCreators.forumCreateGroupChatSuccess,
    fail: ActionCreators.forumCreateGroupChatFailure,
    lost: 'Unable to create group. Please try again later.',
    done: 'New Group Chat Created Successfully',
    asMember: true,
    isOnce: true,
  }),
  changes('FORUM_ADD_USERS_TO_CHAT_ATTEMPT', {
    send: ({ who }, { selectedData }) => api.addUsersToChat(selectedData, ...who),
    succeed: ActionCreators.forumAddUsersToChatSuccess,
    fail: ActionCreators.forumAddUsersToChatFailure,
    lost: 'Unable to add user. Please try again later.',
    done: 'Group Users Updated Successfully',
  }),
  changes('FORUM_GROUP_LEAVE_CHAT_ATTEMPT', {
    send: ({ who }, { data }) => api.groupLeaveChat(data, ...who),
    succeed: ActionCreators.forumGroupLeaveChatSuccess,
    fail: ActionCreators.forumGroupLeaveChatFailure,
    lost: 'Unable to leave group. Please try again later.',
    done: 'You have left the group',
  }),
  changes('FORUM_GROUP_DELETE_CHAT_ATTEMPT', {
    send: ({ accountId, who }, { data }) => api.groupDeleteChat({ ...data, accountId }, ...who),
    succeed: ActionCreators.forumGroupDeleteChatSuccess,
    fail: ActionCreators.forumGroupDeleteChatFailure,
    lost: 'Unable to delete chat. Please try again later.',
    done: 'Chat Deleted',
  }),
  changes('FORUM_GROUP_DELETE_MESSAGE_ATTEMPT', {
    send: ({ accountId, who }, { data }) => api.groupDeleteMessage({ ...data, accountId }, ...who),
    succeed: ActionCreators.forumGroupDeleteMessageSuccess,
    fail: ActionCreators.forumGroupDeleteMessageFailure,
    lost: 'Unable to delete message. Please try again later.',
    done: 'Message Deleted',
  }),
  changes('FORUM_GROUP_REMOVE_USER_ATTEMPT', {
    send: ({ who }, { data }) => api.groupRemoveUser(data, ...who),
    succeed: ActionCreators.forumGroupRemoveUserSuccess,
    fail: ActionCreators.forumGroupRemoveUserFailure,
    lost: 'Unable to remove user. Please try again later.',
    done: 'User Removed',
  }),
];
