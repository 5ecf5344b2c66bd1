import { applyMiddleware, legacy_createStore } from 'redux';
import createSagaMiddleware from 'redux-saga';
import { EventLog } from '../store/EventLog';
import { RootReducer } from '../store/RootReducer';
import { updateReducers } from './RehydrationServices';
import { RootFlow } from './RootFlow';

/** The one store. Every flow waits before the restore can end, so none misses the start-up that follows it. */
export function createStore() {
  const flows = createSagaMiddleware({ onError: EventLog.logError });
  const store = legacy_createStore(RootReducer, applyMiddleware(flows));
  flows.run(RootFlow);
  updateReducers(store);
  return store;
}
export type AppStore = ReturnType<typeof createStore>;
