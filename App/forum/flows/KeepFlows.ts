import { ActionCreators } from '../../shell/store/ActionCreators';
import { EventLog } from '../../shell/store/EventLog';
import { call, delay, type Flow, handleLatest, put, select, take } from '../../shell/store/flows';
import type { RootState } from '../../shell/store/RootReducer';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { fromJson, type JsonText, toJson } from '../../storage/json';
import { KeyValue } from '../../storage/KeyValue';
import { copyOf, type ForumCopy } from '../state/copy';

/** What is worth keeping. */
const CHANGES = [
  'FORUM_TOPIC_DRAFT_CHANGE',
  'FORUM_COMMENT_DRAFT_CHANGE',
  'FORUM_CREATE_TOPIC_SUCCESS',
  'FORUM_CREATE_POST_SUCCESS',
  'FORUM_GET_TOPIC_DETAIL_SUCCESS',
  'FORUM_GET_TOPIC_POST_SUCCESS',
  'FORUM_TOPICS_LIST_NEWEST_SUCCESS',
  'FORUM_TOPICS_LIST_HIGHEST_VIEW_SUCCESS',
  'FORUM_USER_TOPICS_LIST_NEWEST_SUCCESS',
  'FORUM_CHILD_TOPICS_LIST_NEWEST_SUCCESS',
  'FORUM_TOPICS_LIST_LATEST_EDITED_TOPICS_SUCCESS',
  'FORUM_ANNOUNCEMENT_LIST_SUCCESS',
  'FORUM_CHILD_ANNOUNCEMENT_LIST_SUCCESS',
  'FORUM_CREATE_GROUP_CHAT_SUCCESS',
  'FORUM_GET_ALL_GROUP_CHAT_SUCCESS',
  'FORUM_GET_ALL_MESSAGES_BY_CHAT_ID_SUCCESS',
  'FORUM_GROUP_CHAT_SEND_MESSAGE_SUCCESS',
] as const;
/** They come in swarms, and letters one by one. */
const PAUSE = 300;

const getForum = ({ forum }: RootState) => forum;
/** Each role of a user has a forum of its own, and a parent one for each child. */
function getPlace(state: RootState) {
  const role = StoreSelectors.getUserGroupExtId(state);
  return role && `forum.${role}.${StoreSelectors.getUserGroupChildExtId(state) ?? ''}`;
}

function* keep(): Flow {
  const forum = yield* select(getForum);
  const place = yield* select(getPlace);
  // Before the old copy was read, a new one would take its place half empty.
  if (!place || !forum.isRecalled) return;
  try {
    yield* call(() => KeyValue.setItem(place, toJson(copyOf(forum))));
  } catch (error) {
    EventLog.logError(error);
  }
}

export const KeepFlows = [
  function* watchRecall() {
    yield* handleLatest('FORUM_RECALL', function* () {
      const place = yield* select(getPlace);
      if (!place || (yield* select(getForum)).isRecalled) return;
      const text: JsonText<ForumCopy> | null = yield* call(() => KeyValue.getItem(place));
      if (place === (yield* select(getPlace))) {
        yield* put(ActionCreators.forumRecalled(fromJson(text) ?? {}));
      }
    });
  },

  function* watchKeep() {
    while (true) {
      yield* take(...CHANGES);
      for (let kept; kept !== (yield* select(getForum)); ) {
        yield* delay(PAUSE);
        kept = yield* select(getForum);
        yield* keep();
      }
    }
  },
];
