import type { Attempt } from '../shell/store/failures';
import { problemOf, running, type WorkState } from '../shell/store/WorkSlice';

/** What the forum asks for, by short names. */
export const REQUESTS = {
  newestTopics: 'FORUM_TOPICS_LIST_NEWEST_ATTEMPT',
  highestViewTopics: 'FORUM_TOPICS_LIST_HIGHEST_VIEW_ATTEMPT',
  userNewestTopics: 'FORUM_USER_TOPICS_LIST_NEWEST_ATTEMPT',
  childNewestTopics: 'FORUM_CHILD_TOPICS_LIST_NEWEST_ATTEMPT',
  announcements: 'FORUM_ANNOUNCEMENT_LIST_ATTEMPT',
  childAnnouncements: 'FORUM_CHILD_ANNOUNCEMENT_LIST_ATTEMPT',
  latestEditedTopics: 'FORUM_TOPICS_LIST_LATEST_EDITED_TOPICS_ATTEMPT',
  searchTopics: 'FORUM_TOPICS_LIST_SEARCH_ATTEMPT',
  getTopicDetail: 'FORUM_GET_TOPIC_DETAIL_ATTEMPT',
  increaseTopicViewCount: 'FORUM_INCREASE_TOPIC_VIEWCOUNT_ATTEMPT',
  deleteTopic: 'FORUM_DELETE_TOPIC_ATTEMPT',
  createTopic: 'FORUM_CREATE_TOPIC_ATTEMPT',
  uploadTopicImage: 'FORUM_UPLOAD_TOPIC_IMAGE_ATTEMPT',
  getPosts: 'FORUM_GET_TOPIC_POST_ATTEMPT',
  createPost: 'FORUM_CREATE_POST_ATTEMPT',
  uploadPostAttachments: 'FORUM_UPLOAD_POST_ATTACHMENTS_ATTEMPT',
  reportPost: 'FORUM_REPORT_POST_ATTEMPT',
  deletePost: 'FORUM_DELETE_POST_ATTEMPT',
  getUserInfo: 'FORUM_GET_USER_INFO_ATTEMPT',
  getUserSuspensionTime: 'FORUM_GET_USER_SUSPENSION_TIME_ATTEMPT',
  getReportTypeList: 'FORUM_REPORT_TYPE_LIST_ATTEMPT',
  getRoleId: 'FORUM_GET_ROLE_ID_ATTEMPT',
  getAllGroupChat: 'FORUM_GET_ALL_GROUP_CHAT_ATTEMPT',
  getMessagesByChatId: 'FORUM_GET_ALL_MESSAGES_BY_CHAT_ID_ATTEMPT',
  getChatListByUserId: 'FORUM_GET_CHAT_LIST_BY_USER_ID_ATTEMPT',
  groupChatSendMessage: 'FORUM_GROUP_CHAT_SEND_MESSAGE_ATTEMPT',
  groupLeaveChat: 'FORUM_GROUP_LEAVE_CHAT_ATTEMPT',
  groupDeleteChat: 'FORUM_GROUP_DELETE_CHAT_ATTEMPT',
  groupDeleteMessage: 'FORUM_GROUP_DELETE_MESSAGE_ATTEMPT',
  groupRemoveUser: 'FORUM_GROUP_REMOVE_USER_ATTEMPT',
  getUnreadMessageCountByUserId: 'UNREAD_MESSAGE_COUNT_BY_USER_ID_ATTEMPT',
  getAllUsers: 'FORUM_GET_ALL_USERS_ATTEMPT',
  getAllUsers2: 'FORUM_GET_ALL_USERS_2_ATTEMPT',
  getUserById: 'FORUM_GET_USER_BY_ID_ATTEMPT',
  getSchoolsByAccountId: 'FORUM_GET_SCHOOLS_BY_ACCOUNT_ID_ATTEMPT',
  getSegmentBySchoolId: 'FORUM_GET_SEGMENT_BY_SCHOOL_ID_ATTEMPT',
  getLevelBySegmentId: 'FORUM_GET_LEVEL_BY_SEGMENT_ID_ATTEMPT',
  getClassByLevelId: 'FORUM_GET_CLASS_BY_LEVEL_ID_ATTEMPT',
  getAllUsersBySchoolSegmentLevelClass: 'FORUM_GET_ALL_USERS_BY_SCHOOL_SEGMENT_LEVEL_CLASS_ATTEMPT',
  invitePrivateTopicUsers: 'FORUM_INVITE_PRIVATE_TOPIC_USERS_ATTEMPT',
  inviteCreateGroupChat: 'FORUM_CREATE_GROUP_CHAT_ATTEMPT',
  inviteAddUsersToChat: 'FORUM_ADD_USERS_TO_CHAT_ATTEMPT',
} satisfies Record<string, Attempt>;
export type ForumRequest = keyof typeof REQUESTS;

const names = Object.keys(REQUESTS) as ForumRequest[];

export const Requests = {
  /** What is under way; a request that was never made has no entry. */
  getIsFetching: (state: { work: WorkState }) => {
    const fetching: Partial<Record<ForumRequest, boolean>> = {};
    for (const name of names) {
      const attempt = REQUESTS[name];
      if (attempt in state.work) fetching[name] = running(attempt)(state);
    }
    return fetching;
  },
  /** Why a topic does not open. */
  getErrorMessage: problemOf(REQUESTS.getTopicDetail),
};
