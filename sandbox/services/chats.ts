import { fields, id, inRole, Refusal, type RoleCall, type UserCall, WireFault } from '../calls.ts';
import * as is from '../kinds.ts';
import { type StoredChat, type StoredMessage, schoolTree } from '../sample/chats.ts';
import { guid, SCHOOL, type User } from '../sample/people.ts';
import { API, byId, checkUser, forumId, forumOf, person } from './forum.ts';

const me = ({ user }: UserCall) => user.Profile.Id;
const newest = ({ messages }: StoredChat) => messages.at(-1)?.dateCreated ?? '';
const takesPart = (call: UserCall) => (chat: StoredChat) =>
  [chat.admin, ...chat.members].includes(me(call));

function userBy({ state }: UserCall, key: unknown) {
  const user = state.users.find((each) => forumId(each) === key);
  if (!user) throw new Refusal(404, { Message: 'The user does not exist.' });
  return user.Profile.Id;
}
function chatBy(call: UserCall, chatId: unknown) {
  const chat = call.state.chats.find((each) => each.id === chatId);
  if (!chat || !takesPart(call)(chat)) {
    throw new Refusal(404, { Message: 'The chat does not exist.' });
  }
  return chat;
}
/** Throws a 403 if the user isn't the group's admin. In a chat of two (without a name) both may do everything. */
function checkAdmin(call: UserCall, chat: StoredChat) {
  if (chat.name && chat.admin !== me(call)) throw new Refusal(403, { Message: 'Not your group.' });
}

const showMessage = (call: UserCall, chat: StoredChat, { author, ...message }: StoredMessage) => ({
  ...message,
  topic_Id: chat.id,
  user: byId(call, author),
  membershipUser_Id: byId(call, author)?.id,
});
const unreadIn = (call: UserCall, { messages, read }: StoredChat) =>
  messages.filter(
    ({ author, dateCreated }) => author !== me(call) && dateCreated > (read[me(call)] ?? ''),
  ).length;

const showChat = (call: UserCall, chat: StoredChat) => {
  const last = chat.messages.at(-1);
  return {
    id: chat.id,
    name: chat.name ?? '',
    category: chat.name
      ? { name: 'GroupChat', slug: 'GroupChat' }
      : { name: 'PrivateChat', slug: 'PrivateChat' },
    user: byId(call, chat.admin),
    membershipUser_Id: byId(call, chat.admin)?.id,
    users: chat.members.map((member) => byId(call, member)),
    topicImage: chat.topicImage ?? '',
    lastPost: last && showMessage(call, chat, last),
    numberOfUnreadMessage: unreadIn(call, chat),
    blockUserFromChat: chat.blocks,
  };
};

function write(
  call: UserCall,
  chat: StoredChat,
  postContent: string,
  dateCreated: string,
  files: StoredMessage['files'] = [],
) {
  const author = me(call);
  const known = chat.messages.find(
    (message) => message.author === author && message.dateCreated === dateCreated,
  );
  if (known) return known;
  const message = { id: guid(`${chat.id} ${author} ${dateCreated}`), author, postContent };
  chat.messages.push({ ...message, dateCreated, files });
  chat.read[author] = dateCreated;
  return message;
}
function begin(call: UserCall, members: number[], more: Partial<StoredChat> = {}) {
  const chat: StoredChat = {
    id: guid(`chat ${call.state.chats.length} ${Date.now()}`),
    admin: me(call),
    members,
    messages: [],
    read: {},
    blocks: [],
    ...more,
  };
  call.state.chats.push(chat);
  return chat;
}
const talkOf = ({ state }: UserCall, one: number, other: number) =>
  state.chats.find(({ name, admin, members }) => {
    const both = [admin, ...members];
    return !name && both.includes(one) && both.includes(other);
  });

const messageFields = {
  chatId: is.text,
  content: is.text,
  createdDate: is.date,
  CreatePrivateChat: is.flag,
  to: is.text,
  schoolId: is.number,
  accountId: is.number,
  from: is.text,
};

/** Converts one forum id, or a list of them, to user ids. */
const membersIn = (call: UserCall, given: unknown) =>
  [given].flat().map((key) => userBy(call, key));

async function createGroup(call: RoleCall) {
  const form = is.record(call.body) ? call.body : {};
  checkUser(call, form.From);
  if (!is.text(form.Title) || !is.text(form.Content))
    throw new WireFault('a title and text are needed');
  const [picture] = call.files;
  if (!picture && form.GroupImageFile !== 'null') {
    throw new WireFault('"GroupImageFile" must be a file or the word null');
  }
  const chat = begin(call, membersIn(call, form['To[]']), {
    name: form.Title,
    topicImage: picture && (await call.keep('forum', picture)),
  });
  write(call, chat, form.Content, new Date().toISOString());
  return showChat(call, chat);
}

async function sendFile(call: RoleCall) {
  const [file] = call.files;
  if (!file || !is.record(call.body)) throw new WireFault('a form with a file is needed');
  checkUser(call, call.body.From);
  const filename = await call.keep('forum', file);
  const files = [{ id: guid(filename), filename, fileType: String(call.body.FileType) }];
  write(call, chatBy(call, call.body.ChatId), '', new Date().toISOString(), files);
  return true;
}

const usersOf = ({ state }: UserCall, account: number): User[] =>
  state.users.filter(({ Accounts }) =>
    Accounts.some(({ AccountId }) => AccountId === forumOf(account)),
  );

const levels = schoolTree.flatMap((segment) => segment.levels);
const classes = levels.flatMap((level) => level.classes);
const nameless = <Part extends object>(parts: Part[], ...hidden: (keyof Part)[]) =>
  parts.map((part) =>
    Object.fromEntries(Object.entries(part).filter(([key]) => !hidden.includes(key as keyof Part))),
  );

/** Ids of the users in the selected level, segment or classes. Lists without a selection contain only 0. */
function chosenMembers(wish: { segmentsId: unknown[]; levelsId: unknown[]; classesId: unknown[] }) {
  const segment = schoolTree.find(({ segmentId }) => wish.segmentsId.includes(segmentId));
  const level = levels.find(({ levelId }) => wish.levelsId.includes(levelId));
  const chosen =
    level?.classes ??
    segment?.levels.flatMap((each) => each.classes) ??
    classes.filter(({ classId }) => wish.classesId.includes(classId));
  return chosen.flatMap(({ members }) => members);
}

const topicAndUser = { topicId: is.text, membershipUser_Id: is.text };

export const chatRoutes = [
  inRole(`GET ${API}/Chat/GetChatListByUserId/:userId`, (call) => {
    checkUser(call, call.params.userId);
    return call.state.chats
      .filter(takesPart(call))
      .sort((one, other) => newest(other).localeCompare(newest(one)))
      .map((chat) => showChat(call, chat));
  }),
  inRole(`GET ${API}/Chat/GetMessagesByChatId/:chatId/:offset/:take`, (call) => {
    const chat = chatBy(call, call.params.chatId);
    const offset = id(call, 'offset');
    if (offset === 0) chat.read[me(call)] = newest(chat);
    return chat.messages
      .toReversed()
      .slice(offset, offset + id(call, 'take'))
      .map((message) => showMessage(call, chat, message));
  }),
  inRole(`GET ${API}/Chat/GetPrivateChatBetweenUsers/:from/:to`, (call) => {
    checkUser(call, call.params.from);
    const chat = talkOf(call, me(call), userBy(call, call.params.to));
    if (!chat) throw new Refusal(204, undefined);
    return showChat(call, chat);
  }),
  inRole(`GET ${API}/Chat/GetUnreadMessageCountByUserId/:userId`, (call) =>
    call.state.chats
      .filter(takesPart(call))
      .reduce((count, chat) => count + unreadIn(call, chat), 0),
  ),
  inRole(`POST ${API}/Chat/CreatePrivateChat`, (call) => {
    const given = fields(call.body, messageFields);
    checkUser(call, given.from);
    const other = userBy(call, given.to);
    const chat = talkOf(call, me(call), other) ?? begin(call, [other]);
    write(call, chat, given.content, given.createdDate);
    return showChat(call, chat);
  }),
  inRole(`POST ${API}/Chat/SendMessage`, (call) => {
    const given = fields(call.body, { ...messageFields, to: is.optional(is.text) });
    checkUser(call, given.from);
    write(call, chatBy(call, given.chatId), given.content, given.createdDate);
    return true;
  }),
  inRole(`POST ${API}/Chat/SendAttachmentMessage`, sendFile),
  inRole(`POST ${API}/Chat/CreateGroupChat`, createGroup),
  inRole(`POST ${API}/Chat/AddUsersToChat`, (call) => {
    const given = fields(call.body, { topicId: is.text, usersId: is.list });
    const chat = chatBy(call, given.topicId);
    checkAdmin(call, chat);
    chat.members = [...new Set([...chat.members, ...membersIn(call, given.usersId)])];
    return true;
  }),
  inRole(`POST ${API}/Chat/LeaveChat`, (call) => {
    const given = fields(call.body, topicAndUser);
    checkUser(call, given.membershipUser_Id);
    const chat = chatBy(call, given.topicId);
    chat.members = chat.members.filter((member) => member !== me(call));
    return true;
  }),
  inRole(`POST ${API}/Chat/DeleteChat`, (call) => {
    const given = fields(call.body, { ...topicAndUser, accountId: is.number });
    checkUser(call, given.membershipUser_Id);
    const chat = chatBy(call, given.topicId);
    checkAdmin(call, chat);
    call.state.chats = call.state.chats.filter((each) => each !== chat);
    return true;
  }),
  inRole(`POST ${API}/Chat/DeleteMessage`, (call) => {
    const given = fields(call.body, {
      membershipUser_Id: is.text,
      postId: is.text,
      accountId: is.number,
    });
    checkUser(call, given.membershipUser_Id);
    const isIt = ({ id: key, author }: StoredMessage) =>
      key === given.postId && author === me(call);
    const chat = call.state.chats.find(({ messages }) => messages.some(isIt));
    if (!chat) throw new Refusal(404, { Message: 'The message does not exist.' });
    chat.messages = chat.messages.filter((message) => !isIt(message));
    return true;
  }),
  inRole(`POST ${API}/Chat/RemoveUserFromGroupChat`, (call) => {
    const given = fields(call.body, topicAndUser);
    const chat = chatBy(call, given.topicId);
    checkAdmin(call, chat);
    const gone = userBy(call, given.membershipUser_Id);
    chat.members = chat.members.filter((member) => member !== gone);
    return true;
  }),

  inRole(`GET ${API}/User/GetAllUsersByAccountId/:accountId/:offset/:take`, (call) => {
    const offset = id(call, 'offset');
    return usersOf(call, id(call, 'accountId'))
      .slice(offset, offset + id(call, 'take'))
      .map(person);
  }),
  inRole(`GET ${API}/User/SearchallUsersByAccountId/:accountId/:topicId`, (call) =>
    usersOf(call, id(call, 'accountId'))
      .filter((user) => user !== call.user)
      .map(person),
  ),
  inRole(`POST ${API}/Topic/InvitePrivateTopicUsers`, (call) => {
    const given = fields(call.body, { individualUsers: is.list, id: is.text });
    const topic = call.state.forum.topics.find((each) => each.id === given.id);
    if (!topic) throw new Refusal(404, { Message: 'The topic does not exist.' });
    const before = topic.invited.length;
    topic.invited = [...new Set([...topic.invited, ...membersIn(call, given.individualUsers)])];
    return topic.invited.length - before;
  }),

  inRole(`GET ${API}/SchoolSegmentLevelClass/GetSchoolsByAccountId/:accountId`, (call) =>
    id(call, 'accountId') === SCHOOL ? [{ schoolId: 4, name: 'Maple Tree School' }] : [],
  ),
  inRole(`GET ${API}/SchoolSegmentLevelClass/GetSegmentBySchoolId/:id`, () =>
    nameless(schoolTree, 'levels'),
  ),
  inRole(`GET ${API}/SchoolSegmentLevelClass/GetLevelsBySegmentId/:id`, (call) =>
    nameless(
      schoolTree.find(({ segmentId }) => segmentId === id(call, 'id'))?.levels ?? [],
      'classes',
    ),
  ),
  inRole(`GET ${API}/SchoolSegmentLevelClass/GetClassesByLevelId/:id`, (call) =>
    nameless(levels.find(({ levelId }) => levelId === id(call, 'id'))?.classes ?? [], 'members'),
  ),
  inRole(`POST ${API}/User/GetAllUsersBySchoolSegmentLevelClass`, (call) => {
    const wish = fields(call.body, {
      schoolsId: is.list,
      segmentsId: is.list,
      levelsId: is.list,
      classesId: is.list,
      accountId: is.number,
    });
    const all = usersOf(call, wish.accountId).filter((user) => user !== call.user);
    const isWholeSchool = wish.schoolsId.some((school) => school !== 0);
    const members = chosenMembers(wish);
    return all.filter(({ Profile }) => isWholeSchool || members.includes(Profile.Id)).map(person);
  }),
];
