import { applyMiddleware, legacy_createStore } from 'redux';
import createSagaMiddleware from 'redux-saga';
import { expect, test } from 'vitest';
import { ActionCreators } from '../shell/store/ActionCreators';
import { shownToast } from '../widgets/ToastHelper';
import { handleError } from './handleError';

test.each([
  [undefined, 'Error', 'Unknown error', 'Unknown error'],
  [new Error('NETWORK_ERROR'), 'Offline', 'App is currently offline', 'NETWORK_ERROR'],
  [{ Message: 'Not yours' }, 'Error', 'Not yours', 'Not yours'],
  ['Offline', 'Error', 'Offline', 'Offline'],
])('%j is told as it can be understood', (error, title, message, errorMessage) => {
  const saga = createSagaMiddleware();
  const store = legacy_createStore((_, action) => action, applyMiddleware(saga));
  saga.run(() => handleError(error, ActionCreators.leListFailure));
  expect(shownToast.get()).toMatchObject({ title, message });
  expect(store.getState()).toMatchObject({ type: 'LE_LIST_FAILURE', errorMessage });
});
