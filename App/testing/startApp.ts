import { applyMiddleware, legacy_createStore, type Middleware, type Store } from 'redux';
import createSagaMiddleware from 'redux-saga';
import { vi } from 'vitest';
import { ActionCreators, type AppAction } from '../shell/store/ActionCreators';
import type { Flow } from '../shell/store/flows';
import { RootReducer, type RootState } from '../shell/store/RootReducer';

/**
 * Creates the app's store, dispatches `initialActions` and runs `flows`, without any screens. The types of all
 * dispatched actions are added to `actionTypes`.
 */
export function startApp(
  flows: () => Flow,
  initialActions: AppAction[] = [],
  actionTypes: string[] = [],
) {
  const saga = createSagaMiddleware();
  const recordActionType: Middleware = () => (next) => (action) => {
    actionTypes.push((action as AppAction).type);
    return next(action);
  };
  const store: Store<RootState> = legacy_createStore(
    RootReducer,
    applyMiddleware(recordActionType, saga),
  );
  const send = (...actions: AppAction[]) => {
    for (const action of actions) store.dispatch(action);
  };
  send(...initialActions);
  const rootTask = saga.run(flows);
  return {
    store,
    actionTypes,
    send,
    read: <Args extends unknown[], Value>(
      selector: (state: RootState, ...args: Args) => Value,
      ...args: Args
    ) => selector(store.getState(), ...args),
    stop: () => rootTask.cancel(),
  };
}

export const ROLE_KEY = 'role-1';
/** Returns actions that sign in a learner without a server. */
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

/** Repeats `check` until it doesn't throw an error. The timeout is long, because the machine may be busy. */
export const eventually = <Value>(check: () => Value) => vi.waitFor(check, 18_000);
