import type { Task } from 'redux-saga';
import { cancel } from 'redux-saga/effects';
import { handleError } from '../../services/handleError';
import type { LeApi } from '../../services/LeApi';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { asker } from '../../shell/store/asker';
import {
  call,
  type Flow,
  fork,
  handleLatest,
  put,
  select,
  take,
  whileUserStays,
} from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import type { Completion } from '../state/LeLists';

type CompletionRequest = ReturnType<typeof ActionCreators.leListCompletionAttempt>;

/** How many figures are shown at a time: a list that is scrolled on would otherwise wait for all of them in vain. */
const BATCH = 10;

/** How far the user has come in each of the lessons: the service tells it one by one. */
function* completeList(leApi: LeApi, { leType, leList, folderId }: CompletionRequest): Flow {
  let known: Completion[] = [];
  const show = () => put(ActionCreators.leListCompletionSuccess(leType, known, folderId));
  for (const { LeId, SessionId = 0 } of leList) {
    if (!(yield* select(StoreSelectors.getAppIsOnline))) break;
    if (!LeId) continue;
    const { token, roleKey, userId } = yield* asker();
    const reply = yield* call(
      leApi.getLeCompletionByUserId,
      token,
      roleKey,
      userId,
      LeId,
      SessionId,
    );
    if (!reply.ok || !(Number(reply.data) > 0)) continue;
    known.push({ LeId, SessionId, Completion: Number(reply.data) });
    if (known.length < BATCH) continue;
    yield* show();
    known = [];
  }
  yield* show();
}

/** A newer list stops the one before it. The one lesson that was just answered is asked for beside them. */
export const watchListCompletion = (leApi: LeApi) =>
  function* (): Flow {
    const complete = whileUserStays<'LE_LIST_COMPLETION_ATTEMPT'>((action) =>
      completeList(leApi, action),
    );
    let list: Task | undefined;
    while (true) {
      const action = yield* take('LE_LIST_COMPLETION_ATTEMPT');
      const isList = action.leList.length !== 1;
      if (isList && list) yield cancel(list);
      const run = yield* fork(complete, action);
      if (isList) list = run;
    }
  };

const percentageOf = (part: number, whole: number) =>
  part > 0 && whole > 0 ? ((part / whole) * 100).toFixed(1) : 0;

/** The user's own rows, added up. */
function sumOf<Row extends { UserId: number }>(
  rows: Row[] | null,
  userId: number | null | undefined,
  of: (row: Row) => number,
) {
  return (rows ?? [])
    .filter((row) => row.UserId === userId)
    .reduce((sum, row) => sum + (of(row) || 0), 0);
}

export const watchSessionResultStatus = (leApi: LeApi) => () =>
  handleLatest(
    'SESSION_RESULT_STATUS_ATTEMPT',
    whileUserStays(function* ({ sId, leId }) {
      const { sessionResultStatusSuccess: success, sessionResultStatusFailure: failure } =
        ActionCreators;
      if (!(yield* select(StoreSelectors.getAppIsOnline)))
        return yield* put(failure('App is offline'));
      try {
        const { token, roleKey, userId } = yield* asker();

        const answered = yield* call(leApi.getSessionResultStatus, token, roleKey, sId, leId);
        if (answered.ok) {
          const TotalQuestion = sumOf(answered.data, userId, (row) => row.TotalQuestion);
          const HasAnswer = sumOf(answered.data, userId, (row) => row.HasAnswer);
          const Percentage = percentageOf(HasAnswer, TotalQuestion);
          yield* put(success({ TotalQuestion, HasAnswer, Percentage }));
        } else yield* put(failure());

        const summary = yield* call(leApi.getSessionAnswerSummary, token, roleKey, sId, leId);
        if (summary.ok && summary.data) {
          const Points = sumOf(summary.data, userId, (row) => row.TotalPoints);
          const MaxPoints = sumOf(summary.data, userId, (row) => row.TotalMaxPoints);
          const Percentage = percentageOf(Points, MaxPoints);
          yield* put(success(undefined, { Points, MaxPoints, Percentage }));
        } else yield* put(failure());
      } catch {
        yield* handleError('Unable to fetch data', failure);
      }
    }),
  );
