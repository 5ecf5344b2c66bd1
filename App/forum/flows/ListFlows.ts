import type { ForumApi, ForumReply } from '../../services/ForumApi';
import { ActionCreators, type AppAction } from '../../shell/store/ActionCreators';
import { handleLatest, put } from '../../shell/store/flows';
import type { ForumTopic } from '../../storage/records';
import { type Asker, ask, refuse } from './ask';

const PAUSE = 3000;
const LATEST_COUNT = 10;

/** What a whole account reads; a parent sees what the child may see. */
const publicWho = ({ who: [token, roleKey, childKey], groupName }: Asker) =>
  [token, roleKey, groupName === 'Parent' ? childKey : ''] as const;

type Page = { topics?: ForumTopic[] };
type ListType =
  | 'FORUM_TOPICS_LIST_NEWEST_ATTEMPT'
  | 'FORUM_TOPICS_LIST_HIGHEST_VIEW_ATTEMPT'
  | 'FORUM_USER_TOPICS_LIST_NEWEST_ATTEMPT'
  | 'FORUM_CHILD_TOPICS_LIST_NEWEST_ATTEMPT'
  | 'FORUM_ANNOUNCEMENT_LIST_ATTEMPT'
  | 'FORUM_CHILD_ANNOUNCEMENT_LIST_ATTEMPT';
type List<Data> = {
  send: (asker: Asker, offset: number) => Promise<ForumReply<Data>>;
  succeed: (result: Data | null, offset: number) => AppAction;
  fail: (error?: string) => AppAction;
  reachBottom: () => AppAction;
  lost: string;
};

const watchList =
  <Data extends Page | ForumTopic[]>(type: ListType, list: List<Data>) =>
  () =>
    handleLatest(type, function* ({ offset }) {
      const { succeed, fail, reachBottom, lost } = list;
      let pageSize = 0;
      const send = (asker: Asker) => {
        pageSize = asker.take;
        return list.send(asker, offset);
      };
      const reply = yield* ask({ send, fail, lost, pause: PAUSE });
      if (!reply) return;
      const isWhole = Array.isArray(reply.data);
      const topics = reply.ok && (Array.isArray(reply.data) ? reply.data : reply.data?.topics);
      if (!reply.ok || (!topics && reply.status !== 204)) return yield* refuse(fail());
      yield* put(succeed(reply.data, offset));
      if (isWhole || !topics || topics.length < pageSize) yield* put(reachBottom());
    });

export const ListFlows = (api: ForumApi) => [
  watchList('FORUM_USER_TOPICS_LIST_NEWEST_ATTEMPT', {
    send: ({ accountId, take, who }, offset) =>
      api.listUserNewestTopics(accountId, take, offset, ...who),
    succeed: ActionCreators.forumUserNewestTopicsListSuccess,
    fail: ActionCreators.forumUserNewestTopicsListFailure,
    reachBottom: ActionCreators.forumUserNewestTopicsListReachBottom,
    lost: 'Unable to get newest topics. Please try again later.',
  }),
  watchList('FORUM_CHILD_TOPICS_LIST_NEWEST_ATTEMPT', {
    send: ({ accountId, take, who }, offset) =>
      api.listChildNewestTopics(accountId, take, offset, ...who),
    succeed: ActionCreators.forumChildNewestTopicsListSuccess,
    fail: ActionCreators.forumChildNewestTopicsListFailure,
    reachBottom: ActionCreators.forumChildNewestTopicsListReachBottom,
    lost: 'Unable to get newest topics. Please try again later.',
  }),
  watchList('FORUM_CHILD_ANNOUNCEMENT_LIST_ATTEMPT', {
    send: ({ accountId, take, who }, offset) =>
      api.listChildAnnouncements(accountId, take, offset, ...who),
    succeed: ActionCreators.forumChildAnnouncementListSuccess,
    fail: ActionCreators.forumChildAnnouncementListFailure,
    reachBottom: ActionCreators.forumChildAnnouncementListReachBottom,
    lost: 'Unable to get announcement. Please try again later.',
  }),
  watchList('FORUM_TOPICS_LIST_NEWEST_ATTEMPT', {
    send: (asker, offset) =>
      api.listNewestTopics(asker.accountId, asker.take, offset, ...publicWho(asker)),
    succeed: ActionCreators.forumNewestTopicsListSuccess,
    fail: ActionCreators.forumNewestTopicsListFailure,
    reachBottom: ActionCreators.forumNewestTopicsListReachBottom,
    lost: 'Unable to get newest view topics. Please try again later.',
  }),
  watchList('FORUM_TOPICS_LIST_HIGHEST_VIEW_ATTEMPT', {
    send: ({ accountId, take, who }, offset) =>
      api.listHighestViewTopics(accountId, take, offset, ...who),
    succeed: ActionCreators.forumHighestViewTopicsListSuccess,
    fail: ActionCreators.forumHighestViewTopicsListFailure,
    reachBottom: ActionCreators.forumHighestViewTopicsListReachBottom,
    lost: 'Unable to get highest view topics. Please try again later.',
  }),
  watchList('FORUM_ANNOUNCEMENT_LIST_ATTEMPT', {
    send: (asker) => api.listAnnouncements(asker.accountId, ...publicWho(asker)),
    succeed: ActionCreators.forumAnnouncementListSuccess,
    fail: ActionCreators.forumAnnouncementListFailure,
    reachBottom: ActionCreators.forumAnnouncementListReachBottom,
    lost: 'Unable to get announcement. Please try again later.',
  }),

  function* watchListLatestEditedTopic() {
    yield* handleLatest('FORUM_TOPICS_LIST_LATEST_EDITED_TOPICS_ATTEMPT', function* () {
      const fail = ActionCreators.forumLatestEditedTopicsListFailure;
      const reply = yield* ask({
        send: ({ forumUserId, accountId, who }) =>
          api.listLatestEditedTopics(forumUserId, accountId, LATEST_COUNT, ...who),
        fail,
        lost: 'Unable to get topic. Please try again later.',
        pause: PAUSE,
        asMember: true,
      });
      if (!reply) return;
      if (reply.ok && (reply.data || reply.status === 204)) {
        yield* put(ActionCreators.forumLatestEditedTopicsListSuccess(reply.data));
      } else yield* refuse(fail());
    });
  },
];
