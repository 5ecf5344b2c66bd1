import type {
  ForumChat,
  ForumChoice,
  ForumClass,
  ForumLevel,
  ForumPost,
  ForumRefusal,
  ForumSchool,
  ForumSegment,
} from '../../services/ForumApi';
import type { TopicCategory } from '../../shell/navigation/NavActions';
import type { ForumTopic, ForumUserInfo } from '../../storage/records';
import type { AttachedFile } from '../../widgets/attachments/AttachedFile';

/** One kind of request each; its mark is set while one runs. */
export type ForumRequest =
  | TopicList
  | AnnouncementList
  | 'latestEditedTopics'
  | 'searchTopics'
  | 'getTopicDetail'
  | 'increaseTopicViewCount'
  | 'deleteTopic'
  | 'createTopic'
  | 'uploadTopicImage'
  | 'getPosts'
  | 'createPost'
  | 'uploadPostAttachments'
  | 'reportPost'
  | 'deletePost'
  | 'getUserInfo'
  | 'getUserSuspensionTime'
  | 'getReportTypeList'
  | 'getRoleId'
  | 'getAllGroupChat'
  | 'getMessagesByChatId'
  | 'getChatListByUserId'
  | 'groupChatSendMessage'
  | 'groupLeaveChat'
  | 'groupDeleteChat'
  | 'groupDeleteMessage'
  | 'groupRemoveUser'
  | 'getUnreadMessageCountByUserId'
  | 'getAllUsers'
  | 'getAllUsers2'
  | 'getUserById'
  | 'getSchoolsByAccountId'
  | 'getSegmentBySchoolId'
  | 'getLevelBySegmentId'
  | 'getClassByLevelId'
  | 'getAllUsersBySchoolSegmentLevelClass'
  | 'invitePrivateTopicUsers'
  | 'inviteCreateGroupChat'
  | 'inviteAddUsersToChat';

/** Lists of ids, all drawn from the one store `topics`. */
export type TopicList =
  'newestTopics' | 'highestViewTopics' | 'userNewestTopics' | 'childNewestTopics';
/** Lists that hold their records themselves. */
export type AnnouncementList = 'announcements' | 'childAnnouncements';

/** A text, or whom a private chat was looked for with when there is none yet. */
export type ForumProblem = string | { id: string };

export type MemberProfile = ForumUserInfo & { latestEditedTopics?: string[] };

/** By this the service knows what it was sent before: the id of a topic or a comment, the date of a message. */
type Sent = { sentAs?: string };
export type TopicForm = Sent & {
  topicName: string;
  description: string;
  tagText: string;
  tags: string[];
  files: AttachedFile[];
  topicImage?: AttachedFile;
};
export type CommentDraft = Sent & { text: string; files: AttachedFile[] };

export type ForumState = Record<TopicList, string[]> &
  Record<AnnouncementList, ForumTopic[]> & {
    /** What the device keeps of the forum has been read. */
    isRecalled: boolean;
    attempting: Partial<Record<ForumRequest, boolean>>;
    /** Whether the last request of its kind came to nothing. */
    failed: Partial<Record<ForumRequest, boolean>>;
    /** Of the request that failed last. */
    error: ForumProblem | null;
    amountToTake: number;
    topics: ForumTopic[];
    latestEditedTopics: string[];
    searchTopics: string[];
    /** Lists that were loaded to their end. */
    complete: Partial<Record<TopicList | AnnouncementList, boolean>>;
    currentOpenTopicId: string | null;
    /** Its page closes itself. */
    refusedTopicId: string | null;
    /** Of every topic that was opened. */
    posts: ForumPost[];
    /** How far the posts of a topic were loaded: those that were written meanwhile do not count. */
    postsLoaded: Record<string, number>;
    /** Topics and groups that the server does not have yet, by what they will be. */
    topicDrafts: Partial<Record<TopicCategory, TopicForm>>;
    /** Comments that the server does not have yet, by topic. */
    commentDrafts: Record<string, CommentDraft>;
    bannedWordFound: { post: ForumRefusal | null; topic: ForumRefusal | null };
    user: ForumUserInfo;
    /** In UTC. */
    userSuspensionTime: string | null;
    reportTypes: ForumChoice[];
    forumRoleId: string | null;

    unreadMessageCountByUserId: number;
    groupChatList: ForumChat[];
    messagesByChatId: ForumPost[];
    /** The newest messages of the chats that were opened last. */
    talks: Record<string, ForumPost[]>;
    messagesByUserId: Partial<ForumChat>;
    getChatListByUserIdReachedBottom: boolean;
    members: ForumUserInfo[];
    getAllUsersReachedBottom: boolean;
    members2: ForumUserInfo[];
    schools: ForumSchool[];
    schoolSegments: ForumSegment[];
    schoolLevels: ForumLevel[];
    schoolClasses: ForumClass[];
    membersFiltered: ForumUserInfo[];
    userDetails: MemberProfile;
  };

export const INITIAL_STATE: ForumState = {
  isRecalled: false,
  attempting: {},
  failed: {},
  error: null,
  amountToTake: 20,
  topics: [],
  newestTopics: [],
  highestViewTopics: [],
  userNewestTopics: [],
  childNewestTopics: [],
  latestEditedTopics: [],
  searchTopics: [],
  announcements: [],
  childAnnouncements: [],
  complete: {},
  currentOpenTopicId: null,
  refusedTopicId: null,
  posts: [],
  postsLoaded: {},
  topicDrafts: {},
  commentDrafts: {},
  bannedWordFound: { post: null, topic: null },
  user: {},
  userSuspensionTime: null,
  reportTypes: [],
  forumRoleId: null,
  unreadMessageCountByUserId: 0,
  groupChatList: [],
  messagesByChatId: [],
  talks: {},
  messagesByUserId: {},
  getChatListByUserIdReachedBottom: false,
  members: [],
  getAllUsersReachedBottom: false,
  members2: [],
  schools: [],
  schoolSegments: [],
  schoolLevels: [],
  schoolClasses: [],
  membersFiltered: [],
  userDetails: {},
};

type Change = Partial<ForumState>;

/** A request starts: its mark is set, and an older error is gone. */
export const starts = (request: ForumRequest, change?: Change) => (state: ForumState) => ({
  ...state,
  ...change,
  error: null,
  attempting: { ...state.attempting, [request]: true },
  failed: { ...state.failed, [request]: false },
});

/** A request ends well, and the slice takes what it brought. */
export const ends =
  <Action>(request: ForumRequest, take?: (state: ForumState, action: Action) => Change) =>
  (state: ForumState, action: Action): ForumState => ({
    ...state,
    attempting: { ...state.attempting, [request]: false },
    ...take?.(state, action),
  });

type Failed = { error?: ForumProblem | null };
export const fails =
  (request: ForumRequest, change?: (action: Failed) => Change) =>
  (state: ForumState, action: Failed): ForumState => ({
    ...state,
    attempting: { ...state.attempting, [request]: false },
    failed: { ...state.failed, [request]: true },
    error: action.error ?? null,
    ...change?.(action),
  });

/** As if it had never been asked for. */
export const resets = (request: ForumRequest, change: Change) => (state: ForumState) => ({
  ...state,
  ...change,
  error: null,
  attempting: { ...state.attempting, [request]: undefined },
  failed: { ...state.failed, [request]: false },
});

type Key = string | number;
/** Each record once: the arrived ones first, then those held that did not come again. */
export function merge<Item>(held: Item[], arrived: Item[], keyOf: (item: Item) => Key): Item[] {
  const known = new Set<Key>();
  return [...arrived, ...held].filter((item) => {
    const key = keyOf(item);
    return !known.has(key) && known.add(key);
  });
}
export const mergeById = <Item extends { id: string }>(held: Item[], arrived: Item[] | null = []) =>
  merge(held, arrived ?? [], ({ id }) => id);

/** A further page: those held stay as and where they are. */
export const appendById = <Item extends { id?: string }>(held: Item[], arrived: Item[]) =>
  merge(arrived, held, ({ id = '' }) => id);
