import type {
  ForumChat,
  ForumClass,
  ForumLevel,
  ForumPost,
  ForumSchool,
  ForumSegment,
} from '../../services/ForumApi';
import type { ActionOf, Handlers } from '../../shell/store/slices';
import type { ForumTopic, ForumUserInfo } from '../../storage/records';
import type { AttachedFile } from '../../widgets/attachments/AttachedFile';
import {
  appendById,
  ends,
  type ForumProblem,
  type ForumState,
  fails,
  merge,
  mergeById,
  resets,
  starts,
} from './ForumState';

type Problem = ForumProblem | null;
type Id = string | number;

/** With `CreatePrivateChat` it is the first message between two people, and makes their chat. */
export type ChatMessage = {
  chatId: string;
  content: string;
  createdDate: string;
  CreatePrivateChat: boolean;
  to?: string;
};
/** Who, in which chat: its id goes by the name of a topic's. */
export type ChatMember = { membershipUser_Id: string; topicId: string };
export type GroupChatDraft = {
  Title: string;
  Content: string;
  GroupImageFile: AttachedFile | null;
  To: string[];
};
/** One id each; 0 where that step is not chosen. */
export type SchoolChoice = { schoolsId: Id[]; segmentsId: Id[]; levelsId: Id[]; classesId: Id[] };

const Chats = {
  forumGetAllGroupChatAttempt: () => ({ type: 'FORUM_GET_ALL_GROUP_CHAT_ATTEMPT' }) as const,
  forumGetAllGroupChatSuccess: (result: ForumChat[] | null) =>
    ({ type: 'FORUM_GET_ALL_GROUP_CHAT_SUCCESS', result }) as const,
  forumGetAllGroupChatFailure: (error?: Problem) =>
    ({ type: 'FORUM_GET_ALL_GROUP_CHAT_FAILURE', error }) as const,

  forumGetMessagesByChatIdAttempt: (chatId: string, offset: number) =>
    ({ type: 'FORUM_GET_ALL_MESSAGES_BY_CHAT_ID_ATTEMPT', chatId, offset }) as const,
  forumGetMessagesByChatIdSuccess: (
    result: ForumPost[] | null,
    offset: number,
    getChatListByUserIdReachedBottom: boolean,
    chatId: string,
  ) =>
    ({
      type: 'FORUM_GET_ALL_MESSAGES_BY_CHAT_ID_SUCCESS',
      chatId,
      result,
      offset,
      getChatListByUserIdReachedBottom,
    }) as const,
  forumGetMessagesByChatIdFailure: (error?: Problem) =>
    ({ type: 'FORUM_GET_ALL_MESSAGES_BY_CHAT_ID_FAILURE', error }) as const,
  /** Another chat opens. */
  forumGetMessagesByChatIdReset: () =>
    ({ type: 'FORUM_GET_ALL_MESSAGES_BY_CHAT_ID_RESET' }) as const,

  forumGetChatListByUserIdAttempt: (from: string, to: string, offset: number) =>
    ({ type: 'FORUM_GET_CHAT_LIST_BY_USER_ID_ATTEMPT', from, to, offset }) as const,
  forumGetChatListByUserIdSuccess: (
    result: ForumChat,
    offset: number,
    getChatListByUserIdReachedBottom: boolean,
  ) =>
    ({
      type: 'FORUM_GET_CHAT_LIST_BY_USER_ID_SUCCESS',
      result,
      offset,
      getChatListByUserIdReachedBottom,
    }) as const,
  forumGetChatListByUserIdFailure: (error?: Problem) =>
    ({ type: 'FORUM_GET_CHAT_LIST_BY_USER_ID_FAILURE', error }) as const,

  /** The draft is what was typed in this room, and goes when the server has the message. */
  forumGroupChatSendMessageAttempt: (data: ChatMessage, draft = data.chatId) =>
    ({ type: 'FORUM_GROUP_CHAT_SEND_MESSAGE_ATTEMPT', data, draft }) as const,
  forumGroupChatSendMessageSuccess: (result: unknown, draft: string, content: string) =>
    ({ type: 'FORUM_GROUP_CHAT_SEND_MESSAGE_SUCCESS', result, draft, content }) as const,
  forumGroupChatSendMessageFailure: (error?: Problem) =>
    ({ type: 'FORUM_GROUP_CHAT_SEND_MESSAGE_FAILURE', error }) as const,

  forumGroupLeaveChatAttempt: (data: ChatMember) =>
    ({ type: 'FORUM_GROUP_LEAVE_CHAT_ATTEMPT', data }) as const,
  forumGroupLeaveChatSuccess: (result: unknown) =>
    ({ type: 'FORUM_GROUP_LEAVE_CHAT_SUCCESS', result }) as const,
  forumGroupLeaveChatFailure: (error?: Problem) =>
    ({ type: 'FORUM_GROUP_LEAVE_CHAT_FAILURE', error }) as const,

  forumGroupDeleteChatAttempt: (data: ChatMember) =>
    ({ type: 'FORUM_GROUP_DELETE_CHAT_ATTEMPT', data }) as const,
  forumGroupDeleteChatSuccess: (result: unknown) =>
    ({ type: 'FORUM_GROUP_DELETE_CHAT_SUCCESS', result }) as const,
  forumGroupDeleteChatFailure: (error?: Problem) =>
    ({ type: 'FORUM_GROUP_DELETE_CHAT_FAILURE', error }) as const,

  forumGroupDeleteMessageAttempt: (data: { membershipUser_Id: string; postId: string }) =>
    ({ type: 'FORUM_GROUP_DELETE_MESSAGE_ATTEMPT', data }) as const,
  forumGroupDeleteMessageSuccess: (result: unknown) =>
    ({ type: 'FORUM_GROUP_DELETE_MESSAGE_SUCCESS', result }) as const,
  forumGroupDeleteMessageFailure: (error?: Problem) =>
    ({ type: 'FORUM_GROUP_DELETE_MESSAGE_FAILURE', error }) as const,

  forumGroupRemoveUserAttempt: (data: ChatMember) =>
    ({ type: 'FORUM_GROUP_REMOVE_USER_ATTEMPT', data }) as const,
  forumGroupRemoveUserSuccess: (result: unknown) =>
    ({ type: 'FORUM_GROUP_REMOVE_USER_SUCCESS', result }) as const,
  forumGroupRemoveUserFailure: (error?: Problem) =>
    ({ type: 'FORUM_GROUP_REMOVE_USER_FAILURE', error }) as const,

  getUnreadMessageCountByUserIdAttempt: () =>
    ({ type: 'UNREAD_MESSAGE_COUNT_BY_USER_ID_ATTEMPT' }) as const,
  getUnreadMessageCountByUserIdSuccess: (result: number | null) =>
    ({ type: 'UNREAD_MESSAGE_COUNT_BY_USER_ID_SUCCESS', result }) as const,
  getUnreadMessageCountByUserIdFailure: (error?: Problem) =>
    ({ type: 'UNREAD_MESSAGE_COUNT_BY_USER_ID_FAILURE', error }) as const,
};

const Members = {
  forumGetAllUsersAttempt: (offset: number) =>
    ({ type: 'FORUM_GET_ALL_USERS_ATTEMPT', offset }) as const,
  forumGetAllUsersSuccess: (
    result: ForumUserInfo[] | null,
    offset: number,
    reachedToBottom: boolean,
  ) => ({ type: 'FORUM_GET_ALL_USERS_SUCCESS', result, offset, reachedToBottom }) as const,
  forumGetAllUsersFailure: (error?: Problem) =>
    ({ type: 'FORUM_GET_ALL_USERS_FAILURE', error }) as const,

  /** Asks for the users of the current role's account, whatever account is given. */
  forumGetAllUsers2Attempt: (accountId: Id, topicId: string) =>
    ({ type: 'FORUM_GET_ALL_USERS_2_ATTEMPT', accountId, topicId }) as const,
  forumGetAllUsers2Success: (result: ForumUserInfo[] | null) =>
    ({ type: 'FORUM_GET_ALL_USERS_2_SUCCESS', result }) as const,
  forumGetAllUsers2Failure: (error?: Problem) =>
    ({ type: 'FORUM_GET_ALL_USERS_2_FAILURE', error }) as const,

  forumGetUserByIdAttempt: (userId: string, email: string) =>
    ({ type: 'FORUM_GET_USER_BY_ID_ATTEMPT', userId, email }) as const,
  forumGetUserByIdSuccess: (result: ForumUserInfo, latestEditedTopics?: ForumTopic[] | null) =>
    ({ type: 'FORUM_GET_USER_BY_ID_SUCCESS', result, latestEditedTopics }) as const,
  forumGetUserByIdFailure: (error?: Problem) =>
    ({ type: 'FORUM_GET_USER_BY_ID_FAILURE', error }) as const,
};

const Pickers = {
  forumGetSchoolsByAccountIdAttempt: () =>
    ({ type: 'FORUM_GET_SCHOOLS_BY_ACCOUNT_ID_ATTEMPT' }) as const,
  forumGetSchoolsByAccountIdSuccess: (result: ForumSchool[] | null) =>
    ({ type: 'FORUM_GET_SCHOOLS_BY_ACCOUNT_ID_SUCCESS', result }) as const,
  forumGetSchoolsByAccountIdFailure: (error?: Problem) =>
    ({ type: 'FORUM_GET_SCHOOLS_BY_ACCOUNT_ID_FAILURE', error }) as const,

  forumGetSegmentBySchoolIdAttempt: (schoolId: Id) =>
    ({ type: 'FORUM_GET_SEGMENT_BY_SCHOOL_ID_ATTEMPT', schoolId }) as const,
  forumGetSegmentBySchoolIdSuccess: (result: ForumSegment[] | null) =>
    ({ type: 'FORUM_GET_SEGMENT_BY_SCHOOL_ID_SUCCESS', result }) as const,
  forumGetSegmentBySchoolIdFailure: (error?: Problem) =>
    ({ type: 'FORUM_GET_SEGMENT_BY_SCHOOL_ID_FAILURE', error }) as const,

  forumGetLevelBySegmentIdAttempt: (segmentId: Id) =>
    ({ type: 'FORUM_GET_LEVEL_BY_SEGMENT_ID_ATTEMPT', segmentId }) as const,
  forumGetLevelBySegmentIdSuccess: (result: ForumLevel[] | null) =>
    ({ type: 'FORUM_GET_LEVEL_BY_SEGMENT_ID_SUCCESS', result }) as const,
  forumGetLevelBySegmentIdFailure: (error?: Problem) =>
    ({ type: 'FORUM_GET_LEVEL_BY_SEGMENT_ID_FAILURE', error }) as const,

  forumGetClassByLevelIdAttempt: (levelId: Id) =>
    ({ type: 'FORUM_GET_CLASS_BY_LEVEL_ID_ATTEMPT', levelId }) as const,
  forumGetClassByLevelIdSuccess: (result: ForumClass[] | null) =>
    ({ type: 'FORUM_GET_CLASS_BY_LEVEL_ID_SUCCESS', result }) as const,
  forumGetClassByLevelIdFailure: (error?: Problem) =>
    ({ type: 'FORUM_GET_CLASS_BY_LEVEL_ID_FAILURE', error }) as const,

  forumGetAllUsersBySchoolSegmentLevelClassAttempt: (selectedData: SchoolChoice) =>
    ({
      type: 'FORUM_GET_ALL_USERS_BY_SCHOOL_SEGMENT_LEVEL_CLASS_ATTEMPT',
      selectedData,
    }) as const,
  forumGetAllUsersBySchoolSegmentLevelClassSuccess: (result: ForumUserInfo[] | null) =>
    ({ type: 'FORUM_GET_ALL_USERS_BY_SCHOOL_SEGMENT_LEVEL_CLASS_SUCCESS', result }) as const,
  forumGetAllUsersBySchoolSegmentLevelClassFailure: (error?: Problem) =>
    ({ type: 'FORUM_GET_ALL_USERS_BY_SCHOOL_SEGMENT_LEVEL_CLASS_FAILURE', error }) as const,
  forumGetAllUsersBySchoolSegmentLevelClassReset: () =>
    ({ type: 'FORUM_GET_ALL_USERS_BY_SCHOOL_SEGMENT_LEVEL_CLASS_RESET' }) as const,

  forumInvitePrivateTopicUsersAttempt: (selectedData: { individualUsers: string[]; id: string }) =>
    ({ type: 'FORUM_INVITE_PRIVATE_TOPIC_USERS_ATTEMPT', selectedData }) as const,
  /** How many users were added. */
  forumInvitePrivateTopicUsersSuccess: (result: number | null) =>
    ({ type: 'FORUM_INVITE_PRIVATE_TOPIC_USERS_SUCCESS', result }) as const,
  forumInvitePrivateTopicUsersFailure: (error?: Problem) =>
    ({ type: 'FORUM_INVITE_PRIVATE_TOPIC_USERS_FAILURE', error }) as const,

  forumCreateGroupChatAttempt: (selectedData: GroupChatDraft) =>
    ({ type: 'FORUM_CREATE_GROUP_CHAT_ATTEMPT', selectedData }) as const,
  forumCreateGroupChatSuccess: (result: unknown) =>
    ({ type: 'FORUM_CREATE_GROUP_CHAT_SUCCESS', result }) as const,
  forumCreateGroupChatFailure: (error?: Problem) =>
    ({ type: 'FORUM_CREATE_GROUP_CHAT_FAILURE', error }) as const,

  forumAddUsersToChatAttempt: (selectedData: { topicId: string; usersId: string[] }) =>
    ({ type: 'FORUM_ADD_USERS_TO_CHAT_ATTEMPT', selectedData }) as const,
  forumAddUsersToChatSuccess: (result: unknown) =>
    ({ type: 'FORUM_ADD_USERS_TO_CHAT_SUCCESS', result }) as const,
  forumAddUsersToChatFailure: (error?: Problem) =>
    ({ type: 'FORUM_ADD_USERS_TO_CHAT_FAILURE', error }) as const,
};

export const ChatActions = { ...Chats, ...Members, ...Pickers };

/** The first page replaces the list, a later one is appended. */
const takePage = <Item extends { id?: string }>(
  held: Item[],
  { result, offset }: { result: Item[] | null; offset: number },
) => (offset === 0 ? (result ?? []) : appendById(held, result ?? []));

const MOST_TALKS = 20;
function keepTalk(
  talks: ForumState['talks'],
  { chatId, result }: { chatId: string; result: ForumPost[] | null },
) {
  const { [chatId]: _older, ...others } = talks;
  const kept = Object.entries({ [chatId]: result ?? [], ...others });
  return Object.fromEntries(kept.slice(0, MOST_TALKS));
}

/** What was typed on while the message was on its way stays. */
function withoutSent(drafts: ForumState['commentDrafts'], room: string, content: string) {
  const { [room]: draft, ...others } = drafts;
  const text = draft?.text.trimStart() ?? '';
  if (!draft || !text.startsWith(content)) return drafts;
  const rest = text.slice(content.length).trimStart();
  return rest ? { ...others, [room]: { ...draft, text: rest, sentAs: undefined } } : others;
}

export const CHAT_HANDLERS: Handlers<ForumState, ActionOf<typeof ChatActions>> = {
  FORUM_GET_ALL_GROUP_CHAT_ATTEMPT: starts('getAllGroupChat'),
  FORUM_GET_ALL_GROUP_CHAT_SUCCESS: ends('getAllGroupChat', (_, { result }) => ({
    groupChatList: result ?? [],
  })),
  FORUM_GET_ALL_GROUP_CHAT_FAILURE: fails('getAllGroupChat'),

  // What the device knows of the talk is there at once, with or without a network.
  FORUM_GET_ALL_MESSAGES_BY_CHAT_ID_ATTEMPT: (state, { chatId }) =>
    starts('getMessagesByChatId', {
      messagesByChatId:
        state.messagesByChatId.length > 0 ? state.messagesByChatId : (state.talks[chatId] ?? []),
    })(state),
  FORUM_GET_ALL_MESSAGES_BY_CHAT_ID_SUCCESS: ends('getMessagesByChatId', (state, action) => ({
    messagesByChatId: takePage(state.messagesByChatId, action),
    talks: action.offset === 0 ? keepTalk(state.talks, action) : state.talks,
    getChatListByUserIdReachedBottom: action.getChatListByUserIdReachedBottom,
  })),
  // The room asks for no further page of a chat that does not answer.
  FORUM_GET_ALL_MESSAGES_BY_CHAT_ID_FAILURE: fails('getMessagesByChatId', () => ({
    getChatListByUserIdReachedBottom: true,
  })),
  FORUM_GET_ALL_MESSAGES_BY_CHAT_ID_RESET: (state) =>
    resets('getMessagesByChatId', {
      messagesByChatId: [],
      getChatListByUserIdReachedBottom: false,
    })(resets('getChatListByUserId', { messagesByUserId: {} })(state)),

  FORUM_GET_CHAT_LIST_BY_USER_ID_ATTEMPT: starts('getChatListByUserId'),
  FORUM_GET_CHAT_LIST_BY_USER_ID_SUCCESS: ends('getChatListByUserId', (_, action) => ({
    messagesByUserId: action.result,
    getChatListByUserIdReachedBottom: action.getChatListByUserIdReachedBottom,
  })),
  FORUM_GET_CHAT_LIST_BY_USER_ID_FAILURE: fails('getChatListByUserId', ({ error }) => ({
    messagesByUserId: typeof error === 'object' && error ? error : {},
    getChatListByUserIdReachedBottom: true,
  })),

  FORUM_GROUP_CHAT_SEND_MESSAGE_ATTEMPT: starts('groupChatSendMessage'),
  FORUM_GROUP_CHAT_SEND_MESSAGE_SUCCESS: ends(
    'groupChatSendMessage',
    ({ commentDrafts }, { draft, content }) => ({
      error: null,
      commentDrafts: withoutSent(commentDrafts, draft, content),
    }),
  ),
  FORUM_GROUP_CHAT_SEND_MESSAGE_FAILURE: fails('groupChatSendMessage'),

  FORUM_GROUP_LEAVE_CHAT_ATTEMPT: starts('groupLeaveChat'),
  FORUM_GROUP_LEAVE_CHAT_SUCCESS: ends('groupLeaveChat'),
  FORUM_GROUP_LEAVE_CHAT_FAILURE: fails('groupLeaveChat'),
  FORUM_GROUP_DELETE_CHAT_ATTEMPT: starts('groupDeleteChat'),
  FORUM_GROUP_DELETE_CHAT_SUCCESS: ends('groupDeleteChat', () => ({ messagesByUserId: {} })),
  FORUM_GROUP_DELETE_CHAT_FAILURE: fails('groupDeleteChat'),
  FORUM_GROUP_DELETE_MESSAGE_ATTEMPT: starts('groupDeleteMessage'),
  FORUM_GROUP_DELETE_MESSAGE_SUCCESS: ends('groupDeleteMessage'),
  FORUM_GROUP_DELETE_MESSAGE_FAILURE: fails('groupDeleteMessage'),
  FORUM_GROUP_REMOVE_USER_ATTEMPT: starts('groupRemoveUser'),
  FORUM_GROUP_REMOVE_USER_SUCCESS: ends('groupRemoveUser'),
  FORUM_GROUP_REMOVE_USER_FAILURE: fails('groupRemoveUser'),

  UNREAD_MESSAGE_COUNT_BY_USER_ID_ATTEMPT: starts('getUnreadMessageCountByUserId'),
  UNREAD_MESSAGE_COUNT_BY_USER_ID_SUCCESS: ends('getUnreadMessageCountByUserId', (_, action) => ({
    unreadMessageCountByUserId: action.result ?? 0,
  })),
  UNREAD_MESSAGE_COUNT_BY_USER_ID_FAILURE: fails('getUnreadMessageCountByUserId'),

  FORUM_GET_ALL_USERS_ATTEMPT: starts('getAllUsers'),
  FORUM_GET_ALL_USERS_SUCCESS: ends('getAllUsers', (state, action) => ({
    members: takePage(state.members, action),
    getAllUsersReachedBottom: action.reachedToBottom,
  })),
  FORUM_GET_ALL_USERS_FAILURE: fails('getAllUsers'),
  FORUM_GET_ALL_USERS_2_ATTEMPT: starts('getAllUsers2'),
  FORUM_GET_ALL_USERS_2_SUCCESS: ends('getAllUsers2', (_, { result }) => ({
    members2: result ?? [],
  })),
  FORUM_GET_ALL_USERS_2_FAILURE: fails('getAllUsers2'),
  FORUM_GET_USER_BY_ID_ATTEMPT: starts('getUserById'),
  FORUM_GET_USER_BY_ID_SUCCESS: ends('getUserById', (state, { result, latestEditedTopics }) => ({
    topics: mergeById(state.topics, latestEditedTopics),
    userDetails: { ...result, latestEditedTopics: (latestEditedTopics ?? []).map(({ id }) => id) },
  })),
  FORUM_GET_USER_BY_ID_FAILURE: fails('getUserById'),

  FORUM_GET_SCHOOLS_BY_ACCOUNT_ID_ATTEMPT: starts('getSchoolsByAccountId'),
  FORUM_GET_SCHOOLS_BY_ACCOUNT_ID_SUCCESS: ends('getSchoolsByAccountId', (state, { result }) => ({
    schools: merge(state.schools, result ?? [], ({ schoolId }) => schoolId),
  })),
  FORUM_GET_SCHOOLS_BY_ACCOUNT_ID_FAILURE: fails('getSchoolsByAccountId'),
  FORUM_GET_SEGMENT_BY_SCHOOL_ID_ATTEMPT: starts('getSegmentBySchoolId'),
  FORUM_GET_SEGMENT_BY_SCHOOL_ID_SUCCESS: ends('getSegmentBySchoolId', (_, { result }) => ({
    schoolSegments: result ?? [],
  })),
  FORUM_GET_SEGMENT_BY_SCHOOL_ID_FAILURE: fails('getSegmentBySchoolId'),
  FORUM_GET_LEVEL_BY_SEGMENT_ID_ATTEMPT: starts('getLevelBySegmentId'),
  FORUM_GET_LEVEL_BY_SEGMENT_ID_SUCCESS: ends('getLevelBySegmentId', (_, { result }) => ({
    schoolLevels: result ?? [],
  })),
  FORUM_GET_LEVEL_BY_SEGMENT_ID_FAILURE: fails('getLevelBySegmentId'),
  FORUM_GET_CLASS_BY_LEVEL_ID_ATTEMPT: starts('getClassByLevelId'),
  FORUM_GET_CLASS_BY_LEVEL_ID_SUCCESS: ends('getClassByLevelId', (_, { result }) => ({
    schoolClasses: result ?? [],
  })),
  FORUM_GET_CLASS_BY_LEVEL_ID_FAILURE: fails('getClassByLevelId'),

  FORUM_GET_ALL_USERS_BY_SCHOOL_SEGMENT_LEVEL_CLASS_ATTEMPT: starts(
    'getAllUsersBySchoolSegmentLevelClass',
  ),
  FORUM_GET_ALL_USERS_BY_SCHOOL_SEGMENT_LEVEL_CLASS_SUCCESS: ends(
    'getAllUsersBySchoolSegmentLevelClass',
    (_, { result }) => ({ membersFiltered: result ?? [] }),
  ),
  FORUM_GET_ALL_USERS_BY_SCHOOL_SEGMENT_LEVEL_CLASS_FAILURE: fails(
    'getAllUsersBySchoolSegmentLevelClass',
  ),
  FORUM_GET_ALL_USERS_BY_SCHOOL_SEGMENT_LEVEL_CLASS_RESET: resets(
    'getAllUsersBySchoolSegmentLevelClass',
    { membersFiltered: [] },
  ),

  FORUM_INVITE_PRIVATE_TOPIC_USERS_ATTEMPT: starts('invitePrivateTopicUsers'),
  FORUM_INVITE_PRIVATE_TOPIC_USERS_SUCCESS: ends('invitePrivateTopicUsers'),
  FORUM_INVITE_PRIVATE_TOPIC_USERS_FAILURE: fails('invitePrivateTopicUsers'),
  FORUM_CREATE_GROUP_CHAT_ATTEMPT: starts('inviteCreateGroupChat'),
  FORUM_CREATE_GROUP_CHAT_SUCCESS: ends('inviteCreateGroupChat', ({ topicDrafts }) => ({
    topicDrafts: { ...topicDrafts, NewGroupChat: undefined },
  })),
  FORUM_CREATE_GROUP_CHAT_FAILURE: fails('inviteCreateGroupChat'),
  FORUM_ADD_USERS_TO_CHAT_ATTEMPT: starts('inviteAddUsersToChat'),
  FORUM_ADD_USERS_TO_CHAT_SUCCESS: ends('inviteAddUsersToChat'),
  FORUM_ADD_USERS_TO_CHAT_FAILURE: fails('inviteAddUsersToChat'),
};
