import { applyMiddleware, legacy_createStore, type Middleware, type Store } from 'redux';
import createSagaMiddleware from 'redux-saga';
import { vi } from 'vitest';
import { ActionCreators, type AppAction } from '../shell/store/ActionCreators';
import type { Flow } from '../shell/store/flows';
import { RootReducer, type RootState } from '../shell/store/RootReducer';

/**
 * Creates the app's store and runs `flows`, without screens. `initialActions` are dispatched before that. `actionTypes`
 * collects the types of all actions.
 */
export function startApp(
  flows: () => Flow,
  initialActions: AppAction[] = [],
  actionTypes: string[] = [],
) {
  const saga = createSagaMiddleware();
  const recordType: Middleware = () => (next) => (action) => {
    actionTypes.push((action as AppAction).type);
    return next(action);
  };
  const store: Store<RootState> = legacy_createStore(
    RootReducer,
    applyMiddleware(recordType, saga),
  );
  const send = (...actions: AppAction[]) => {
    for (const action of actions) store.dispatch(action);
  };
  send(...initialActions);
  const running = saga.run(flows);
  return {
    store,
    actionTypes: actionTypes,
    send,
    read: <Args extends unknown[], Value>(
      selector: (state: RootState, ...args: Args) => Value,
      ...args: Args
    ) => selector(store.getState(), ...args),
    stop: () => running.cancel(),
  };
}

export const ROLE_KEY = 'role-1';
/** The actions of a sign-in. The learner doesn't have to exist on a server. */
export const signInActions = (name: string, Email = name): AppAction[] => [
  ActionCreators.authLoginSuccess(Email, 'token', '', 3600),
  ActionCreators.userGetProfileSuccess({
    Profile: { Id: 1, Email, FirstName: name, LastName: 'Maple' },
    Accounts: [
      {
        AccountId: 1,
        OfflineChat: true,
        Groups: [{ Name: 'Learner', ExtId: ROLE_KEY, IsLastActive: true }],
      },
    ],
  }),
];

/** Repeats `check` until it passes. The timeout is long, because the machine may be busy. */
export const eventually = <Value>(check: () => Value) => vi.waitFor(check, 18_000);
