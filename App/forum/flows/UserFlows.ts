import type { ForumApi } from '../../services/ForumApi';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { handleLatest, put } from '../../shell/store/flows';
import { ask, refuse } from './ask';

const PAUSE = 5000;
const PROFILE_PAUSE = 2000;

/** The small things that the forum must know of its user. */
export const UserFlows = (api: ForumApi) => [
  function* watchForumUserInfo() {
    yield* handleLatest('FORUM_GET_USER_INFO_ATTEMPT', function* () {
      const fail = ActionCreators.forumGetUserInfoFailure;
      const reply = yield* ask({
        send: ({ email, accountId, who }) => {
          const form = new FormData();
          form.append('email', email);
          form.append('accountId', String(accountId));
          return api.getUserInfo(form, ...who);
        },
        fail,
        lost: 'Unable to get user info. Please try again later.',
        pause: PROFILE_PAUSE,
      });
      if (!reply) return;
      if (!reply.ok || !reply.data) return yield* refuse(fail());
      yield* put(ActionCreators.forumGetUserInfoSuccess(reply.data));
      const { suspensionEndTime } = reply.data;
      if (suspensionEndTime) {
        yield* put(ActionCreators.forumGetUserSuspensionTimeSuccess(suspensionEndTime));
      }
    });
  },

  function* watchForumUserSuspensionTime() {
    yield* handleLatest('FORUM_GET_USER_SUSPENSION_TIME_ATTEMPT', function* () {
      const fail = ActionCreators.forumGetUserSuspensionTimeFailure;
      const reply = yield* ask({
        // Right after a suspension the service may need a moment: a refusal is tried again, too.
        send: async ({ forumUserId, accountId, token }) => {
          const answer = await api.getUserSuspensionTime(forumUserId, accountId, token);
          if (!answer.ok) throw new Error('API request failed');
          return answer;
        },
        fail,
        pause: PAUSE,
        asMember: true,
      });
      if (!reply) return;
      yield* put(
        reply.ok && reply.data
          ? ActionCreators.forumGetUserSuspensionTimeSuccess(reply.data)
          : fail(),
      );
    });
  },

  function* watchReportTypeList() {
    yield* handleLatest('FORUM_REPORT_TYPE_LIST_ATTEMPT', function* () {
      const fail = ActionCreators.forumReportTypeListFailure;
      const reply = yield* ask({
        send: ({ who }) => api.getForumReportTypes('ReportType', ...who),
        fail,
        lost: 'Unable to fetch report type list. Please try again later.',
        pause: PAUSE,
      });
      if (!reply) return;
      if (reply.ok && (reply.data || reply.status === 204)) {
        yield* put(ActionCreators.forumReportTypeListSuccess(reply.data));
      } else yield* refuse(fail());
    });
  },

  function* watchUnreadMessageCountByUserId() {
    yield* handleLatest('UNREAD_MESSAGE_COUNT_BY_USER_ID_ATTEMPT', function* () {
      const fail = ActionCreators.getUnreadMessageCountByUserIdFailure;
      const reply = yield* ask({
        send: ({ forumUserId, who }) => api.getUnreadMessageCountByUserId(forumUserId, ...who),
        fail,
        lost: 'Unable to unread message count. Please try again later.',
        pause: PAUSE,
        asMember: true,
      });
      if (!reply) return;
      const isCount = reply.ok && (reply.status === 204 || Number(reply.data ?? -1) >= 0);
      yield* put(
        isCount ? ActionCreators.getUnreadMessageCountByUserIdSuccess(reply.data) : fail(),
      );
    });
  },

  function* watchGetRoleId() {
    yield* handleLatest('FORUM_GET_ROLE_ID_ATTEMPT', function* ({ roleName }) {
      const fail = ActionCreators.forumGetRoleIdFailure;
      const reply = yield* ask({
        send: ({ who }) => api.getRoleId(roleName, ...who),
        fail,
        pause: PAUSE,
      });
      if (!reply) return;
      const id = reply.ok && reply.data?.id;
      yield* put(id ? ActionCreators.forumGetRoleIdSuccess(id) : fail());
    });
  },
];
