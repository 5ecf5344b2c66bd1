import type { ForumApi } from '../../services/ForumApi';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { handleLatest, put } from '../../shell/store/flows';
import { ask, refuse } from './ask';
import { changes, loads } from './request';

const PAUSE = 5000;
/** A school is read as a whole: so many pages at once. */
const PAGES = 50;
const ACTIVITIES = 10;
const NO_USERS = 'Unable to fetch user list. Please try again later.';
const NO_FILTER = 'Unable to fetch filter list. Please try again later.';

const watchProfile = (api: ForumApi) =>
  function* watchForumGetUserById() {
    yield* handleLatest('FORUM_GET_USER_BY_ID_ATTEMPT', function* ({ userId, email }) {
      const fail = ActionCreators.forumGetUserByIdFailure;
      const lost = 'Unable to fetch user details. Please try again later.';
      const profile = yield* ask({
        send: ({ accountId, who }) => {
          const form = new FormData();
          form.append('email', email);
          form.append('accountId', String(accountId));
          return api.getForumUserById(form, ...who);
        },
        fail,
        lost,
        pause: PAUSE,
      });
      if (!profile) return;
      if (!profile.ok || !profile.data) return yield* refuse(fail());
      const topics = yield* ask({
        send: ({ accountId, who }) =>
          api.listLatestEditedTopics(userId, accountId, ACTIVITIES, ...who),
        fail,
        lost,
        pause: PAUSE,
      });
      if (!topics) return;
      yield* put(
        ActionCreators.forumGetUserByIdSuccess(profile.data, topics.ok ? topics.data : []),
      );
    });
  };

/** Who there is in the forum, and who is invited where. */
export const MemberFlows = (api: ForumApi) => [
  loads('FORUM_GET_ALL_USERS_ATTEMPT', {
    send: ({ accountId, take, who }, { offset }) =>
      api.getForumAllUsers(accountId, offset, PAGES * take, ...who),
    succeed: (users, { offset }, take) =>
      ActionCreators.forumGetAllUsersSuccess(users, offset, (users?.length ?? 0) < PAGES * take),
    fail: ActionCreators.forumGetAllUsersFailure,
    lost: NO_USERS,
  }),
  loads('FORUM_GET_ALL_USERS_2_ATTEMPT', {
    send: ({ accountId, who }, { topicId }) => api.getForumAllUsers2(accountId, topicId, ...who),
    succeed: ActionCreators.forumGetAllUsers2Success,
    fail: ActionCreators.forumGetAllUsers2Failure,
    lost: NO_USERS,
  }),
  watchProfile(api),

  loads('FORUM_GET_SCHOOLS_BY_ACCOUNT_ID_ATTEMPT', {
    send: ({ accountId, who }) => api.getForumSchoolsByAccountId(accountId, ...who),
    succeed: ActionCreators.forumGetSchoolsByAccountIdSuccess,
    fail: ActionCreators.forumGetSchoolsByAccountIdFailure,
    lost: NO_FILTER,
  }),
  loads('FORUM_GET_SEGMENT_BY_SCHOOL_ID_ATTEMPT', {
    send: ({ who }, { schoolId }) => api.getForumSegmentBySchoolId(schoolId, ...who),
    succeed: ActionCreators.forumGetSegmentBySchoolIdSuccess,
    fail: ActionCreators.forumGetSegmentBySchoolIdFailure,
    lost: 'Unable to fetch segment list. Please try again later.',
  }),
  loads('FORUM_GET_LEVEL_BY_SEGMENT_ID_ATTEMPT', {
    send: ({ who }, { segmentId }) => api.getForumLevelBySegmentId(segmentId, ...who),
    succeed: ActionCreators.forumGetLevelBySegmentIdSuccess,
    fail: ActionCreators.forumGetLevelBySegmentIdFailure,
    lost: 'Unable to fetch level list. Please try again later.',
  }),
  loads('FORUM_GET_CLASS_BY_LEVEL_ID_ATTEMPT', {
    send: ({ who }, { levelId }) => api.getForumGetClassByLevelId(levelId, ...who),
    succeed: ActionCreators.forumGetClassByLevelIdSuccess,
    fail: ActionCreators.forumGetClassByLevelIdFailure,
    lost: 'Unable to fetch class list. Please try again later.',
  }),
  loads('FORUM_GET_ALL_USERS_BY_SCHOOL_SEGMENT_LEVEL_CLASS_ATTEMPT', {
    send: ({ accountId, who }, { selectedData }) =>
      api.getAllUsersBySchoolSegmentLevelClass({ ...selectedData, accountId }, ...who),
    succeed: ActionCreators.forumGetAllUsersBySchoolSegmentLevelClassSuccess,
    fail: ActionCreators.forumGetAllUsersBySchoolSegmentLevelClassFailure,
    lost: NO_FILTER,
  }),

  changes('FORUM_INVITE_PRIVATE_TOPIC_USERS_ATTEMPT', {
    send: ({ who }, { selectedData }) => api.invitePrivateTopicUsers(selectedData, ...who),
    succeed: ActionCreators.forumInvitePrivateTopicUsersSuccess,
    fail: ActionCreators.forumInvitePrivateTopicUsersFailure,
    lost: 'Unable to add user. Please try again later.',
    done: (count) => `${count ?? 0} User(s) Added.`,
  }),
];
