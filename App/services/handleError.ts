import type { AppAction } from '../shell/store/ActionCreators';
import { EventLog } from '../shell/store/EventLog';
import { type Flow, put } from '../shell/store/flows';
import { ToastHelper } from '../widgets/ToastHelper';
import { NETWORK_ERROR } from './request';

function textOf(error: unknown) {
  const told = typeof error === 'object' && error && 'Message' in error ? error.Message : error;
  const text = error instanceof Error ? error.message : told;
  return typeof text === 'string' && text ? text : 'Unknown error';
}

/** `yield* handleError(error, ActionCreators.xFailure)`: tells the user, notes the error and ends the request. */
export function* handleError(
  error: unknown,
  failure: (errorMessage: string) => AppAction,
  title = '',
  message = '',
): Flow {
  const text = textOf(error);
  const isOffline = text.includes('offline') || text.includes(NETWORK_ERROR);
  ToastHelper.showError(
    title || (isOffline ? 'Offline' : 'Error'),
    message || (isOffline ? 'App is currently offline' : text),
  );
  EventLog.logError(error);
  yield* put(failure(text));
}
