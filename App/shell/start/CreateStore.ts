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
  const flows = createSagaMiddleware({ onError: EventLog.logError });
  const store = legacy_createStore(RootReducer, applyMiddleware(flows));
  const root = flows.run(RootFlow, ...featureFlows);
  const restored = updateReducers(store, tokens);
  /**
   * Saves the latest state and tokens, and stops all flows. Called before another browser tab takes over or the app
   * starts again, so that this store can't overwrite newer data.
   */
  async function end() {
    await waitForRenewals();
    root.cancel();
    // Abort unfinished requests, because the next start sends them again. Otherwise, the server would get them twice.
    abortRequests();
    const saveLast = await restored;
    await saveLast();
  }
  return Object.assign(store, { restored, end });
}
export type AppStore = ReturnType<typeof createStore>;
