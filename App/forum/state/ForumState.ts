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
import type { ForumTopic, ForumUserInfo } from '../../storage/records';
import type { ForumAttachment } from '../../widgets/attachments/ForumAttachment';

/** Lists that hold only ids; the topics themselves are in `topics`. */
export type TopicList =
  'newestTopics' | 'highestViewTopics' | 'userNewestTopics' | 'childNewestTopics';
/** Lists that hold the announcements themselves. */
export type AnnouncementList = 'announcements' | 'childAnnouncements';

export type MemberProfile = ForumUserInfo & { latestEditedTopics?: string[] };

export type TopicForm = {
  topicName: string;
  description: string;
  tagText: string;
  tags: string[];
  files: ForumAttachment[];
  topicImage?: ForumAttachment;
};
export type CommentForm = { text: string; files: ForumAttachment[] };
/** `sentAs` is the idempotency key, by which the server recognises a file that is sent again. */
export type SentFile = ForumAttachment & { sentAs: string };
export type UploadTarget = { post_Id: string; topic_Id: string };
/**
 * Files of a post that are not uploaded yet. `wayTo` is set while they are being uploaded: if the app is closed, the
 * user signs out or the network fails, the upload continues later. Without it, the user has to press "Retry".
 */
export type FilesForm = { files: SentFile[]; wayTo?: UploadTarget };

/** Banned words by field, with the request key of the form that contains them. */
export type BannedWords = ForumRefusal & { requestKey: string };

export type ForumState = Record<TopicList, string[]> &
  Record<AnnouncementList, ForumTopic[]> & {
    /** True once the copy that is saved on the device has been restored. */
    isRestored: boolean;
    /**
     * Increases when the loaded data is cleared because a page has crashed. The open pages then load their data again.
     */
    cacheClearCount: number;
    amountToTake: number;
    topics: ForumTopic[];
    latestEditedTopics: string[];
    /** Ids of the found topics; null before the first search. */
    searchTopics: string[] | null;
    /** True for each list that has been loaded to its end. */
    complete: Partial<Record<TopicList | AnnouncementList, boolean>>;
    currentOpenTopicId: string | null;
    /** The posts of all topics that were opened. */
    posts: ForumPost[];
    /** Offset of the next page of posts, by topic id. Posts that the user has written since are not counted. */
    postsLoaded: Record<string, number>;
    /** What the server found in the last comment and in the last topic; null if it found nothing. */
    bannedWordFound: { post: BannedWords | null; topic: BannedWords | null };
    user: ForumUserInfo;
    /** End of the user's suspension, in UTC; null if none is known. */
    userSuspensionTime: string | null;
    reportTypes: ForumChoice[];
    forumRoleId: string | null;

    unreadMessageCountByUserId: number;
    groupChatList: ForumChat[];
    messagesByChatId: ForumPost[];
    /** The newest messages of the chats that were opened last, by chat id. Saved on the device. */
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
  isRestored: false,
  cacheClearCount: 0,
  amountToTake: 20,
  topics: [],
  newestTopics: [],
  highestViewTopics: [],
  userNewestTopics: [],
  childNewestTopics: [],
  latestEditedTopics: [],
  searchTopics: null,
  announcements: [],
  childAnnouncements: [],
  complete: {},
  currentOpenTopicId: null,
  posts: [],
  postsLoaded: {},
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

type Key = string | number;
/**
 * Merges two lists without duplicates: first all `arrived` records, then the `current` ones that are not among them.
 */
export function mergeByKey<Item>(
  current: Item[],
  arrived: Item[],
  keyOf: (item: Item) => Key,
): Item[] {
  const known = new Set<Key>();
  return [...arrived, ...current].filter((item) => {
    const key = keyOf(item);
    return !known.has(key) && known.add(key);
  });
}
export const mergeById = <Item extends { id: string }>(
  current: Item[],
  arrived: Item[] | null = [],
) => mergeByKey(current, arrived ?? [], ({ id }) => id);

/** Appends a further page. Records that are already in the list stay unchanged and keep their position. */
export const appendById = <Item extends { id?: string }>(current: Item[], arrived: Item[]) =>
  mergeByKey(arrived, current, ({ id = '' }) => id);

/**
 * A topic image that was changed on this device is kept until the server sends another image than before. A reply
 * without the new image may be from before the upload.
 */
export function mergeTopics(current: ForumTopic[], arrived: ForumTopic[] | null = []) {
  const currentById = new Map(current.map((topic) => [topic.id, topic]));
  const merged = (arrived ?? []).map((topic) => {
    const { localTopicImage, topicImage } = currentById.get(topic.id) ?? {};
    return localTopicImage && topicImage === topic.topicImage
      ? { ...topic, localTopicImage }
      : topic;
  });
  return mergeById(current, merged);
}
