import * as is from '../guards.ts';
import {
  checkFields,
  HttpError,
  InvalidRequest,
  numberParam,
  type RoleRequest,
  roleRoute,
  type UserRequest,
} from '../routes.ts';
import { type StoredChat, type StoredMessage, schoolTree } from '../sample/chats.ts';
import { guidFor, SCHOOL_ACCOUNT_ID, type User } from '../sample/people.ts';
import { API, checkAuthor, findForumUser, forumAccountId, forumId, forumUser } from './forum.ts';

const userIdOf = ({ user }: UserRequest) => user.Profile.Id;
const lastMessageDate = ({ messages }: StoredChat) => messages.at(-1)?.dateCreated ?? '';
const isMember = (request: UserRequest) => (chat: StoredChat) =>
  [chat.admin, ...chat.members].includes(userIdOf(request));

function findUserId({ state }: UserRequest, forumUserId: unknown) {
  const user = state.users.find((each) => forumId(each) === forumUserId);
  if (!user) throw new HttpError(404, { Message: 'The user does not exist.' });
  return user.Profile.Id;
}
function findChat(request: UserRequest, chatId: unknown) {
  const chat = request.state.chats.find((each) => each.id === chatId);
  if (!chat || !isMember(request)(chat)) {
    throw new HttpError(404, { Message: 'The chat does not exist.' });
  }
  return chat;
}
/**
 * Throws a 403 if the user isn't the group's admin. A chat without a name is no group: both its users may change it.
 */
function checkAdmin(request: UserRequest, chat: StoredChat) {
  if (chat.name && chat.admin !== userIdOf(request))
    throw new HttpError(403, { Message: 'Not your group.' });
}

const messageReply = (
  request: UserRequest,
  chat: StoredChat,
  { author, ...message }: StoredMessage,
) => ({
  ...message,
  topic_Id: chat.id,
  user: findForumUser(request, author),
  membershipUser_Id: findForumUser(request, author)?.id,
});
const countUnread = (request: UserRequest, { messages, readUntil }: StoredChat) =>
  messages.filter(
    ({ author, dateCreated }) =>
      author !== userIdOf(request) && dateCreated > (readUntil[userIdOf(request)] ?? ''),
  ).length;

const chatReply = (request: UserRequest, chat: StoredChat) => {
  const last = chat.messages.at(-1);
  return {
    id: chat.id,
    name: chat.name ?? '',
    category: chat.name
      ? { name: 'GroupChat', slug: 'GroupChat' }
      : { name: 'PrivateChat', slug: 'PrivateChat' },
    user: findForumUser(request, chat.admin),
    membershipUser_Id: findForumUser(request, chat.admin)?.id,
    users: chat.members.map((member) => findForumUser(request, member)),
    topicImage: chat.topicImage ?? '',
    lastPost: last && messageReply(request, chat, last),
    numberOfUnreadMessage: countUnread(request, chat),
    blockUserFromChat: chat.blocks,
  };
};

function addMessage(
  request: UserRequest,
  chat: StoredChat,
  postContent: string,
  dateCreated: string,
  files: StoredMessage['files'] = [],
) {
  const author = userIdOf(request);
  const existing = chat.messages.find(
    (message) => message.author === author && message.dateCreated === dateCreated,
  );
  if (existing) return existing;
  const message = { id: guidFor(`${chat.id} ${author} ${dateCreated}`), author, postContent };
  chat.messages.push({ ...message, dateCreated, files });
  chat.readUntil[author] = dateCreated;
  return message;
}
function createChat(request: UserRequest, members: number[], fields: Partial<StoredChat> = {}) {
  const chat: StoredChat = {
    id: guidFor(`chat ${request.state.chats.length} ${Date.now()}`),
    admin: userIdOf(request),
    members,
    messages: [],
    readUntil: {},
    blocks: [],
    ...fields,
  };
  request.state.chats.push(chat);
  return chat;
}
const findPrivateChat = ({ state }: UserRequest, one: number, other: number) =>
  state.chats.find(({ name, admin, members }) => {
    const both = [admin, ...members];
    return !name && both.includes(one) && both.includes(other);
  });

const messageFields = {
  chatId: is.text,
  content: is.text,
  createdDate: is.date,
  CreatePrivateChat: is.boolean,
  to: is.text,
  schoolId: is.number,
  accountId: is.number,
  from: is.text,
};

/** Converts a forum id, or a list of forum ids, to user ids. */
const toUserIds = (request: UserRequest, input: unknown) =>
  [input].flat().map((key) => findUserId(request, key));

async function createGroup(request: RoleRequest) {
  const form = is.record(request.body) ? request.body : {};
  checkAuthor(request, form.From);
  if (!is.text(form.Title) || !is.text(form.Content))
    throw new InvalidRequest('a title and text are needed');
  const [picture] = request.files;
  if (!picture && form.GroupImageFile !== 'null') {
    throw new InvalidRequest('"GroupImageFile" must be a file or the word null');
  }
  const chat = createChat(request, toUserIds(request, form['To[]']), {
    name: form.Title,
    topicImage: picture && (await request.saveFile('forum', picture)),
  });
  addMessage(request, chat, form.Content, new Date().toISOString());
  return chatReply(request, chat);
}

async function sendFile(request: RoleRequest) {
  const [file] = request.files;
  if (!file || !is.record(request.body)) throw new InvalidRequest('a form with a file is needed');
  checkAuthor(request, request.body.From);
  const filename = await request.saveFile('forum', file);
  const files = [{ id: guidFor(filename), filename, fileType: String(request.body.FileType) }];
  addMessage(request, findChat(request, request.body.ChatId), '', new Date().toISOString(), files);
  return true;
}

const usersOf = ({ state }: UserRequest, account: number): User[] =>
  state.users.filter(({ Accounts }) =>
    Accounts.some(({ AccountId }) => AccountId === forumAccountId(account)),
  );

const levels = schoolTree.flatMap((segment) => segment.levels);
const classes = levels.flatMap((level) => level.classes);
const omitKeys = <Part extends object>(parts: Part[], ...omittedKeys: (keyof Part)[]) =>
  parts.map((part) =>
    Object.fromEntries(
      Object.entries(part).filter(([key]) => !omittedKeys.includes(key as keyof Part)),
    ),
  );

/**
 * Returns the ids of the users in the selected level, segment or classes. A list in which nothing is selected contains
 * only 0.
 */
function findSelectedUserIds(input: {
  segmentsId: unknown[];
  levelsId: unknown[];
  classesId: unknown[];
}) {
  const segment = schoolTree.find(({ segmentId }) => input.segmentsId.includes(segmentId));
  const level = levels.find(({ levelId }) => input.levelsId.includes(levelId));
  const selectedClasses =
    level?.classes ??
    segment?.levels.flatMap((each) => each.classes) ??
    classes.filter(({ classId }) => input.classesId.includes(classId));
  return selectedClasses.flatMap(({ members }) => members);
}

const topicAndUserFields = { topicId: is.text, membershipUser_Id: is.text };

export const chatRoutes = [
  roleRoute(`GET ${API}/Chat/GetChatListByUserId/:userId`, (request) => {
    checkAuthor(request, request.params.userId);
    return request.state.chats
      .filter(isMember(request))
      .sort((one, other) => lastMessageDate(other).localeCompare(lastMessageDate(one)))
      .map((chat) => chatReply(request, chat));
  }),
  roleRoute(`GET ${API}/Chat/GetMessagesByChatId/:chatId/:offset/:take`, (request) => {
    const chat = findChat(request, request.params.chatId);
    const offset = numberParam(request, 'offset');
    if (offset === 0) chat.readUntil[userIdOf(request)] = lastMessageDate(chat);
    return chat.messages
      .toReversed()
      .slice(offset, offset + numberParam(request, 'take'))
      .map((message) => messageReply(request, chat, message));
  }),
  roleRoute(`GET ${API}/Chat/GetPrivateChatBetweenUsers/:from/:to`, (request) => {
    checkAuthor(request, request.params.from);
    const chat = findPrivateChat(
      request,
      userIdOf(request),
      findUserId(request, request.params.to),
    );
    if (!chat) throw new HttpError(204, undefined);
    return chatReply(request, chat);
  }),
  roleRoute(`GET ${API}/Chat/GetUnreadMessageCountByUserId/:userId`, (request) =>
    request.state.chats
      .filter(isMember(request))
      .reduce((count, chat) => count + countUnread(request, chat), 0),
  ),
  roleRoute(`POST ${API}/Chat/CreatePrivateChat`, (request) => {
    const input = checkFields(request.body, messageFields);
    checkAuthor(request, input.from);
    const other = findUserId(request, input.to);
    const chat = findPrivateChat(request, userIdOf(request), other) ?? createChat(request, [other]);
    addMessage(request, chat, input.content, input.createdDate);
    return chatReply(request, chat);
  }),
  roleRoute(`POST ${API}/Chat/SendMessage`, (request) => {
    const input = checkFields(request.body, { ...messageFields, to: is.optional(is.text) });
    checkAuthor(request, input.from);
    addMessage(request, findChat(request, input.chatId), input.content, input.createdDate);
    return true;
  }),
  roleRoute(`POST ${API}/Chat/SendAttachmentMessage`, sendFile),
  roleRoute(`POST ${API}/Chat/CreateGroupChat`, createGroup),
  roleRoute(`POST ${API}/Chat/AddUsersToChat`, (request) => {
    const input = checkFields(request.body, { topicId: is.text, usersId: is.list });
    const chat = findChat(request, input.topicId);
    checkAdmin(request, chat);
    chat.members = [...new Set([...chat.members, ...toUserIds(request, input.usersId)])];
    return true;
  }),
  roleRoute(`POST ${API}/Chat/LeaveChat`, (request) => {
    const input = checkFields(request.body, topicAndUserFields);
    checkAuthor(request, input.membershipUser_Id);
    const chat = findChat(request, input.topicId);
    chat.members = chat.members.filter((member) => member !== userIdOf(request));
    return true;
  }),
  roleRoute(`POST ${API}/Chat/DeleteChat`, (request) => {
    const input = checkFields(request.body, { ...topicAndUserFields, accountId: is.number });
    checkAuthor(request, input.membershipUser_Id);
    const chat = findChat(request, input.topicId);
    checkAdmin(request, chat);
    request.state.chats = request.state.chats.filter((each) => each !== chat);
    return true;
  }),
  roleRoute(`POST ${API}/Chat/DeleteMessage`, (request) => {
    const input = checkFields(request.body, {
      membershipUser_Id: is.text,
      postId: is.text,
      accountId: is.number,
    });
    checkAuthor(request, input.membershipUser_Id);
    const isThisMessage = ({ id: key, author }: StoredMessage) =>
      key === input.postId && author === userIdOf(request);
    const chat = request.state.chats.find(({ messages }) => messages.some(isThisMessage));
    if (!chat) throw new HttpError(404, { Message: 'The message does not exist.' });
    chat.messages = chat.messages.filter((message) => !isThisMessage(message));
    return true;
  }),
  roleRoute(`POST ${API}/Chat/RemoveUserFromGroupChat`, (request) => {
    const input = checkFields(request.body, topicAndUserFields);
    const chat = findChat(request, input.topicId);
    checkAdmin(request, chat);
    const removedUserId = findUserId(request, input.membershipUser_Id);
    chat.members = chat.members.filter((member) => member !== removedUserId);
    return true;
  }),

  roleRoute(`GET ${API}/User/GetAllUsersByAccountId/:accountId/:offset/:take`, (request) => {
    const offset = numberParam(request, 'offset');
    return usersOf(request, numberParam(request, 'accountId'))
      .slice(offset, offset + numberParam(request, 'take'))
      .map(forumUser);
  }),
  roleRoute(`GET ${API}/User/SearchallUsersByAccountId/:accountId/:topicId`, (request) =>
    usersOf(request, numberParam(request, 'accountId'))
      .filter((user) => user !== request.user)
      .map(forumUser),
  ),
  roleRoute(`POST ${API}/Topic/InvitePrivateTopicUsers`, (request) => {
    const input = checkFields(request.body, { individualUsers: is.list, id: is.text });
    const topic = request.state.forum.topics.find((each) => each.id === input.id);
    if (!topic) throw new HttpError(404, { Message: 'The topic does not exist.' });
    const before = topic.invited.length;
    topic.invited = [...new Set([...topic.invited, ...toUserIds(request, input.individualUsers)])];
    return topic.invited.length - before;
  }),

  roleRoute(`GET ${API}/SchoolSegmentLevelClass/GetSchoolsByAccountId/:accountId`, (request) =>
    numberParam(request, 'accountId') === SCHOOL_ACCOUNT_ID
      ? [{ schoolId: 4, name: 'Maple Tree School' }]
      : [],
  ),
  roleRoute(`GET ${API}/SchoolSegmentLevelClass/GetSegmentBySchoolId/:id`, () =>
    omitKeys(schoolTree, 'levels'),
  ),
  roleRoute(`GET ${API}/SchoolSegmentLevelClass/GetLevelsBySegmentId/:id`, (request) =>
    omitKeys(
      schoolTree.find(({ segmentId }) => segmentId === numberParam(request, 'id'))?.levels ?? [],
      'classes',
    ),
  ),
  roleRoute(`GET ${API}/SchoolSegmentLevelClass/GetClassesByLevelId/:id`, (request) =>
    omitKeys(
      levels.find(({ levelId }) => levelId === numberParam(request, 'id'))?.classes ?? [],
      'members',
    ),
  ),
  roleRoute(`POST ${API}/User/GetAllUsersBySchoolSegmentLevelClass`, (request) => {
    const input = checkFields(request.body, {
      schoolsId: is.list,
      segmentsId: is.list,
      levelsId: is.list,
      classesId: is.list,
      accountId: is.number,
    });
    const all = usersOf(request, input.accountId).filter((user) => user !== request.user);
    const isWholeSchool = input.schoolsId.some((school) => school !== 0);
    const members = findSelectedUserIds(input);
    return all
      .filter(({ Profile }) => isWholeSchool || members.includes(Profile.Id))
      .map(forumUser);
  }),
];
