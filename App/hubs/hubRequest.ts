import type { ApiReply } from '../services/request';
import type { RouteName } from '../shell/navigation/routeNames';
import { cardsOf } from '../shell/navigation/router';
import { ActionCreators, type AppAction } from '../shell/store/ActionCreators';
import { asker } from '../shell/store/asker';
import { call, type Flow, put, select } from '../shell/store/flows';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { ToastHelper } from '../widgets/ToastHelper';

/** What the user is told when a request came to nothing, and what follows. */
export type Trouble = {
  title: string;
  message?: string;
  /** In place of the usual title, when it was not even tried. */
  offlineTitle?: string;
  failure: (error?: string) => AppAction;
  /** The page that is of no use without the answer. */
  closes?: RouteName;
};
type Request<Data> = (token: string, roleKey: string) => Promise<ApiReply<Data>>;

const OFFLINE = 'App is offline';
const NO_CONNECTION = 'Please check your Internet connection.';

/** Steps back from the page, unless the user has left it already: then another page would close. */
export function* leave(page: RouteName): Flow {
  const top = cardsOf(yield* select(StoreSelectors.getNavigationState)).at(-1);
  if (top?.routeName === page) yield* put(ActionCreators.navBack());
}

export function* fail({ title, message, failure, closes }: Trouble): Flow {
  ToastHelper.showError(title, message);
  if (closes) yield* leave(closes);
  yield* put(failure());
}

/** Hubs live on the server only: without a network the request ends here, and the user has been told. */
export function* isOnline(trouble: Trouble): Flow<boolean> {
  if (yield* select(StoreSelectors.getAppIsOnline)) return true;
  yield* fail({ ...trouble, title: trouble.offlineTitle ?? OFFLINE, message: NO_CONNECTION });
  return false;
}

/** Answers what the service said; nothing when it refused, and then the user has been told. */
export function* ask<Data>(
  request: Request<Data>,
  trouble: Trouble,
): Flow<{ data: Data | null } | undefined> {
  if (!(yield* isOnline(trouble))) return undefined;
  const reply = yield* send(request);
  if (reply.ok) return reply;
  yield* fail(trouble);
  return undefined;
}

/** The bare reply, for a flow that judges it by itself. */
export function* send<Data>(request: Request<Data>): Flow<ApiReply<Data>> {
  const { token, roleKey } = yield* asker();
  return yield* call(request, token, roleKey);
}

/** For services that answer false, 0 or nothing when they did not do it. */
export function* askFor<Data>(request: Request<Data>, trouble: Trouble): Flow<Data | undefined> {
  const reply = yield* ask(request, trouble);
  if (reply && !reply.data) yield* fail(trouble);
  return reply?.data || undefined;
}

/** What has changed in a hub. If its page is closed by now, only the list hears of it: another hub may be open. */
export function* show(hubId: number | undefined, change: AppAction): Flow {
  const { Id } = yield* select(StoreSelectors.getHubsCurrentHub);
  yield* put(Id === hubId ? change : ActionCreators.hubsListAttempt());
}
