import { applyMiddleware, legacy_createStore } from 'redux';
import createSagaMiddleware from 'redux-saga';
import { settledRenewals } from '../../account/session/Renewal';
import { giveUpRequests } from '../../services/request';
import { EventLog } from '../store/EventLog';
import { RootReducer } from '../store/RootReducer';
import { readTokens, updateReducers } from './RehydrationServices';
import { RootFlow } from './RootFlow';

/** The one store. Every flow waits before the restore can end, so none misses the start-up that follows it. */
export function createStore(...rooms: Parameters<typeof RootFlow>) {
  const tokens = readTokens(); // takes its time
  const flows = createSagaMiddleware({ onError: EventLog.logError });
  const store = legacy_createStore(RootReducer, applyMiddleware(flows));
  const root = flows.run(RootFlow, ...rooms);
  const restored = updateReducers(store, tokens);
  /** Another page goes on in this one's place: it must find the newest tokens, and nothing may write over its own. */
  async function end() {
    await settledRenewals();
    root.cancel();
    // What is still being sent would arrive twice: the other page begins it anew.
    giveUpRequests();
    const saveLast = await restored;
    await saveLast();
  }
  return Object.assign(store, { restored, end });
}
export type AppStore = ReturnType<typeof createStore>;
