import {
  checkFields,
  HttpError,
  InvalidRequest,
  numberParam,
  type RoleCall,
  roleRoute,
  type UserCall,
} from '../calls.ts';
import * as is from '../guards.ts';
import { type StoredChat, type StoredMessage, schoolTree } from '../sample/chats.ts';
import { guidFor, SCHOOL, type User } from '../sample/people.ts';
import { API, checkAuthor, findForumUser, forumAccountId, forumId, forumUser } from './forum.ts';

const userIdOf = ({ user }: UserCall) => user.Profile.Id;
const lastMessageDate = ({ messages }: StoredChat) => messages.at(-1)?.dateCreated ?? '';
const isMember = (call: UserCall) => (chat: StoredChat) =>
  [chat.admin, ...chat.members].includes(userIdOf(call));

function findUserId({ state }: UserCall, key: unknown) {
  const user = state.users.find((each) => forumId(each) === key);
  if (!user) throw new HttpError(404, { Message: 'The user does not exist.' });
  return user.Profile.Id;
}
function findChat(call: UserCall, chatId: unknown) {
  const chat = call.state.chats.find((each) => each.id === chatId);
  if (!chat || !isMember(call)(chat)) {
    throw new HttpError(404, { Message: 'The chat does not exist.' });
  }
  return chat;
}
/** Throws a 403 if the user isn't the group's admin. In a chat of two (without a name) both may do everything. */
function checkAdmin(call: UserCall, chat: StoredChat) {
  if (chat.name && chat.admin !== userIdOf(call))
    throw new HttpError(403, { Message: 'Not your group.' });
}

const messageReply = (call: UserCall, chat: StoredChat, { author, ...message }: StoredMessage) => ({
  ...message,
  topic_Id: chat.id,
  user: findForumUser(call, author),
  membershipUser_Id: findForumUser(call, author)?.id,
});
const countUnread = (call: UserCall, { messages, readUntil }: StoredChat) =>
  messages.filter(
    ({ author, dateCreated }) =>
      author !== userIdOf(call) && dateCreated > (readUntil[userIdOf(call)] ?? ''),
  ).length;

const chatReply = (call: UserCall, chat: StoredChat) => {
  const last = chat.messages.at(-1);
  return {
    id: chat.id,
    name: chat.name ?? '',
    category: chat.name
      ? { name: 'GroupChat', slug: 'GroupChat' }
      : { name: 'PrivateChat', slug: 'PrivateChat' },
    user: findForumUser(call, chat.admin),
    membershipUser_Id: findForumUser(call, chat.admin)?.id,
    users: chat.members.map((member) => findForumUser(call, member)),
    topicImage: chat.topicImage ?? '',
    lastPost: last && messageReply(call, chat, last),
    numberOfUnreadMessage: countUnread(call, chat),
    blockUserFromChat: chat.blocks,
  };
};

function addMessage(
  call: UserCall,
  chat: StoredChat,
  postContent: string,
  dateCreated: string,
  files: StoredMessage['files'] = [],
) {
  const author = userIdOf(call);
  const existing = chat.messages.find(
    (message) => message.author === author && message.dateCreated === dateCreated,
  );
  if (existing) return existing;
  const message = { id: guidFor(`${chat.id} ${author} ${dateCreated}`), author, postContent };
  chat.messages.push({ ...message, dateCreated, files });
  chat.readUntil[author] = dateCreated;
  return message;
}
function createChat(call: UserCall, members: number[], more: Partial<StoredChat> = {}) {
  const chat: StoredChat = {
    id: guidFor(`chat ${call.state.chats.length} ${Date.now()}`),
    admin: userIdOf(call),
    members,
    messages: [],
    readUntil: {},
    blocks: [],
    ...more,
  };
  call.state.chats.push(chat);
  return chat;
}
const findPrivateChat = ({ state }: UserCall, one: number, other: number) =>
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

/** Converts one forum id, or a list of them, to user ids. */
const toUserIds = (call: UserCall, input: unknown) =>
  [input].flat().map((key) => findUserId(call, key));

async function createGroup(call: RoleCall) {
  const form = is.record(call.body) ? call.body : {};
  checkAuthor(call, form.From);
  if (!is.text(form.Title) || !is.text(form.Content))
    throw new InvalidRequest('a title and text are needed');
  const [picture] = call.files;
  if (!picture && form.GroupImageFile !== 'null') {
    throw new InvalidRequest('"GroupImageFile" must be a file or the word null');
  }
  const chat = createChat(call, toUserIds(call, form['To[]']), {
    name: form.Title,
    topicImage: picture && (await call.saveFile('forum', picture)),
  });
  addMessage(call, chat, form.Content, new Date().toISOString());
  return chatReply(call, chat);
}

async function sendFile(call: RoleCall) {
  const [file] = call.files;
  if (!file || !is.record(call.body)) throw new InvalidRequest('a form with a file is needed');
  checkAuthor(call, call.body.From);
  const filename = await call.saveFile('forum', file);
  const files = [{ id: guidFor(filename), filename, fileType: String(call.body.FileType) }];
  addMessage(call, findChat(call, call.body.ChatId), '', new Date().toISOString(), files);
  return true;
}

const usersOf = ({ state }: UserCall, account: number): User[] =>
  state.users.filter(({ Accounts }) =>
    Accounts.some(({ AccountId }) => AccountId === forumAccountId(account)),
  );

const levels = schoolTree.flatMap((segment) => segment.levels);
const classes = levels.flatMap((level) => level.classes);
const omitKeys = <Part extends object>(parts: Part[], ...hidden: (keyof Part)[]) =>
  parts.map((part) =>
    Object.fromEntries(Object.entries(part).filter(([key]) => !hidden.includes(key as keyof Part))),
  );

/** Ids of the users in the selected level, segment or classes. Lists without a selection contain only 0. */
function selectedMembers(input: {
  segmentsId: unknown[];
  levelsId: unknown[];
  classesId: unknown[];
}) {
  const segment = schoolTree.find(({ segmentId }) => input.segmentsId.includes(segmentId));
  const level = levels.find(({ levelId }) => input.levelsId.includes(levelId));
  const chosen =
    level?.classes ??
    segment?.levels.flatMap((each) => each.classes) ??
    classes.filter(({ classId }) => input.classesId.includes(classId));
  return chosen.flatMap(({ members }) => members);
}

const topicAndUser = { topicId: is.text, membershipUser_Id: is.text };

export const chatRoutes = [
  roleRoute(`GET ${API}/Chat/GetChatListByUserId/:userId`, (call) => {
    checkAuthor(call, call.params.userId);
    return call.state.chats
      .filter(isMember(call))
      .sort((one, other) => lastMessageDate(other).localeCompare(lastMessageDate(one)))
      .map((chat) => chatReply(call, chat));
  }),
  roleRoute(`GET ${API}/Chat/GetMessagesByChatId/:chatId/:offset/:take`, (call) => {
    const chat = findChat(call, call.params.chatId);
    const offset = numberParam(call, 'offset');
    if (offset === 0) chat.readUntil[userIdOf(call)] = lastMessageDate(chat);
    return chat.messages
      .toReversed()
      .slice(offset, offset + numberParam(call, 'take'))
      .map((message) => messageReply(call, chat, message));
  }),
  roleRoute(`GET ${API}/Chat/GetPrivateChatBetweenUsers/:from/:to`, (call) => {
    checkAuthor(call, call.params.from);
    const chat = findPrivateChat(call, userIdOf(call), findUserId(call, call.params.to));
    if (!chat) throw new HttpError(204, undefined);
    return chatReply(call, chat);
  }),
  roleRoute(`GET ${API}/Chat/GetUnreadMessageCountByUserId/:userId`, (call) =>
    call.state.chats
      .filter(isMember(call))
      .reduce((count, chat) => count + countUnread(call, chat), 0),
  ),
  roleRoute(`POST ${API}/Chat/CreatePrivateChat`, (call) => {
    const input = checkFields(call.body, messageFields);
    checkAuthor(call, input.from);
    const other = findUserId(call, input.to);
    const chat = findPrivateChat(call, userIdOf(call), other) ?? createChat(call, [other]);
    addMessage(call, chat, input.content, input.createdDate);
    return chatReply(call, chat);
  }),
  roleRoute(`POST ${API}/Chat/SendMessage`, (call) => {
    const input = checkFields(call.body, { ...messageFields, to: is.optional(is.text) });
    checkAuthor(call, input.from);
    addMessage(call, findChat(call, input.chatId), input.content, input.createdDate);
    return true;
  }),
  roleRoute(`POST ${API}/Chat/SendAttachmentMessage`, sendFile),
  roleRoute(`POST ${API}/Chat/CreateGroupChat`, createGroup),
  roleRoute(`POST ${API}/Chat/AddUsersToChat`, (call) => {
    const input = checkFields(call.body, { topicId: is.text, usersId: is.list });
    const chat = findChat(call, input.topicId);
    checkAdmin(call, chat);
    chat.members = [...new Set([...chat.members, ...toUserIds(call, input.usersId)])];
    return true;
  }),
  roleRoute(`POST ${API}/Chat/LeaveChat`, (call) => {
    const input = checkFields(call.body, topicAndUser);
    checkAuthor(call, input.membershipUser_Id);
    const chat = findChat(call, input.topicId);
    chat.members = chat.members.filter((member) => member !== userIdOf(call));
    return true;
  }),
  roleRoute(`POST ${API}/Chat/DeleteChat`, (call) => {
    const input = checkFields(call.body, { ...topicAndUser, accountId: is.number });
    checkAuthor(call, input.membershipUser_Id);
    const chat = findChat(call, input.topicId);
    checkAdmin(call, chat);
    call.state.chats = call.state.chats.filter((each) => each !== chat);
    return true;
  }),
  roleRoute(`POST ${API}/Chat/DeleteMessage`, (call) => {
    const input = checkFields(call.body, {
      membershipUser_Id: is.text,
      postId: is.text,
      accountId: is.number,
    });
    checkAuthor(call, input.membershipUser_Id);
    const isThisMessage = ({ id: key, author }: StoredMessage) =>
      key === input.postId && author === userIdOf(call);
    const chat = call.state.chats.find(({ messages }) => messages.some(isThisMessage));
    if (!chat) throw new HttpError(404, { Message: 'The message does not exist.' });
    chat.messages = chat.messages.filter((message) => !isThisMessage(message));
    return true;
  }),
  roleRoute(`POST ${API}/Chat/RemoveUserFromGroupChat`, (call) => {
    const input = checkFields(call.body, topicAndUser);
    const chat = findChat(call, input.topicId);
    checkAdmin(call, chat);
    const deleted = findUserId(call, input.membershipUser_Id);
    chat.members = chat.members.filter((member) => member !== deleted);
    return true;
  }),

  roleRoute(`GET ${API}/User/GetAllUsersByAccountId/:accountId/:offset/:take`, (call) => {
    const offset = numberParam(call, 'offset');
    return usersOf(call, numberParam(call, 'accountId'))
      .slice(offset, offset + numberParam(call, 'take'))
      .map(forumUser);
  }),
  roleRoute(`GET ${API}/User/SearchallUsersByAccountId/:accountId/:topicId`, (call) =>
    usersOf(call, numberParam(call, 'accountId'))
      .filter((user) => user !== call.user)
      .map(forumUser),
  ),
  roleRoute(`POST ${API}/Topic/InvitePrivateTopicUsers`, (call) => {
    const input = checkFields(call.body, { individualUsers: is.list, id: is.text });
    const topic = call.state.forum.topics.find((each) => each.id === input.id);
    if (!topic) throw new HttpError(404, { Message: 'The topic does not exist.' });
    const before = topic.invited.length;
    topic.invited = [...new Set([...topic.invited, ...toUserIds(call, input.individualUsers)])];
    return topic.invited.length - before;
  }),

  roleRoute(`GET ${API}/SchoolSegmentLevelClass/GetSchoolsByAccountId/:accountId`, (call) =>
    numberParam(call, 'accountId') === SCHOOL ? [{ schoolId: 4, name: 'Maple Tree School' }] : [],
  ),
  roleRoute(`GET ${API}/SchoolSegmentLevelClass/GetSegmentBySchoolId/:id`, () =>
    omitKeys(schoolTree, 'levels'),
  ),
  roleRoute(`GET ${API}/SchoolSegmentLevelClass/GetLevelsBySegmentId/:id`, (call) =>
    omitKeys(
      schoolTree.find(({ segmentId }) => segmentId === numberParam(call, 'id'))?.levels ?? [],
      'classes',
    ),
  ),
  roleRoute(`GET ${API}/SchoolSegmentLevelClass/GetClassesByLevelId/:id`, (call) =>
    omitKeys(
      levels.find(({ levelId }) => levelId === numberParam(call, 'id'))?.classes ?? [],
      'members',
    ),
  ),
  roleRoute(`POST ${API}/User/GetAllUsersBySchoolSegmentLevelClass`, (call) => {
    const input = checkFields(call.body, {
      schoolsId: is.list,
      segmentsId: is.list,
      levelsId: is.list,
      classesId: is.list,
      accountId: is.number,
    });
    const all = usersOf(call, input.accountId).filter((user) => user !== call.user);
    const isWholeSchool = input.schoolsId.some((school) => school !== 0);
    const members = selectedMembers(input);
    return all
      .filter(({ Profile }) => isWholeSchool || members.includes(Profile.Id))
      .map(forumUser);
  }),
];
