import { applyMiddleware, legacy_createStore } from 'redux';
import createSagaMiddleware from 'redux-saga';
import { waitForRenewals } from '../../account/session/Renewal';
import { abortRequests } from '../../services/request';
import { EventLog } from '../store/EventLog';
import { RootReducer } from '../store/RootReducer';
import { readTokens, updateReducers } from './RehydrationServices';
import { RootFlow } from './RootFlow';

/**
 * Creates the store, starts all flows and restores the saved state. The flows start first, because they must not miss
 * the start-up action that follows the restore.
 */
export function createStore(...featureFlows: Parameters<typeof RootFlow>) {
  const tokens = readTokens(); // called first, because reading the tokens is slow
  const sagaMiddleware = createSagaMiddleware({ onError: EventLog.logError });
  const store = legacy_createStore(RootReducer, applyMiddleware(sagaMiddleware));
  const rootTask = sagaMiddleware.run(RootFlow, ...featureFlows);
  const restored = updateReducers(store, tokens);
  /**
   * Saves the latest state and tokens, and stops all flows. Called before another browser tab takes over or the app
   * starts again, so that this store can't overwrite newer data.
   */
  async function saveAndStop() {
    await waitForRenewals();
    rootTask.cancel();
    // Abort unfinished requests, because the next start sends them again. Otherwise, the server would get them twice.
    abortRequests();
    const saveLastChanges = await restored;
    await saveLastChanges();
  }
  return Object.assign(store, { restored, saveAndStop });
}
export type AppStore = ReturnType<typeof createStore>;
