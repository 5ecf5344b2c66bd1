import type { ForumReply } from '../../services/ForumApi';
import type { AppAction } from '../../shell/store/ActionCreators';
import {
  type Flow,
  handleEach,
  handleLatest,
  handleOneAtATime,
  put,
  select,
  until,
  whileUserStays,
} from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../widgets/ToastHelper';
import { type Asker, ask, refuse } from './ask';

const PAUSE = 5000;

type TypeOf = AppAction['type'];
type ActionOf<Type extends TypeOf> = Extract<AppAction, { type: Type }>;

type Request<Type extends TypeOf, Data> = {
  send: (asker: Asker, action: ActionOf<Type>) => Promise<ForumReply<Data>>;
  fail: (error?: string) => AppAction;
  /** Told when no answer came. */
  lost: string;
  asMember?: boolean;
};
type Wish<Type extends TypeOf, Data> = Request<Type, Data> & {
  succeed: (result: Data | null) => AppAction;
  /** Told when it is done. */
  done: string | ((result: Data | null) => string);
  /** Done a second time it would do harm: it is sent once, and a second press is not heard meanwhile. */
  isOnce?: boolean;
};

type Load<Type extends TypeOf, Data> = Request<Type, Data> & {
  /** `take` is how much a page holds. */
  succeed: (result: Data | null, action: ActionOf<Type>, take: number) => AppAction;
  /** Nobody waits for the answer any more. */
  end?: TypeOf;
};

/** Everything the service takes is answered with something, or with 204. */
export const isDone = <Data>(
  reply: ForumReply<Data>,
): reply is Extract<ForumReply<Data>, { ok: true }> =>
  reply.ok && (reply.data !== null || reply.status === 204);

/** Something to show: the newest question gets the answer. */
export const loads =
  <Type extends TypeOf, Data>(type: Type, request: Load<Type, Data>) =>
  (): Flow => {
    const { send, succeed, fail, lost, asMember, end = 'USER_DATA_CLEAR' } = request;
    const handle = function* (action: ActionOf<Type>): Flow {
      const reply = yield* ask({
        send: (asker) => send(asker, action),
        fail,
        lost,
        pause: PAUSE,
        asMember,
      });
      if (!reply) return;
      if (!isDone(reply)) return yield* refuse(fail());
      const take = yield* select(StoreSelectors.getForumAmountToTake);
      yield* put(succeed(reply.data, action, take));
    };
    return handleLatest(type, until(end, handle));
  };

/** Something that somebody pressed a button for: no newer press stops it, and they hear how it went. */
export const changes =
  <Type extends TypeOf, Data>(type: Type, wish: Wish<Type, Data>) =>
  (): Flow => {
    const { send, succeed, fail, lost, done, asMember, isOnce } = wish;
    const handle = function* (action: ActionOf<Type>): Flow {
      const reply = yield* ask({
        send: (asker) => send(asker, action),
        fail,
        lost,
        pause: isOnce ? undefined : PAUSE,
        isWish: true,
        asMember,
      });
      if (!reply) return;
      if (!isDone(reply)) return yield* refuse(fail());
      yield* put(succeed(reply.data));
      ToastHelper.showSuccess('Success', typeof done === 'string' ? done : done(reply.data));
    };
    // Whoever signs in next does not wait for the former user's request.
    return isOnce ? handleOneAtATime(type, whileUserStays(handle)) : handleEach(type, handle);
  };
