import { watchForUpdates } from '../platform/updates';
import * as UserApi from '../services/UserApi';
import { AppConfig } from './Config';
import { EventLog } from './EventLog';
import { type Flow, fork } from './flows';
import { StartupFlows } from './StartupFlows';

/** Starts every feature's flows, each beside the others, with one client for each service. */
export function* RootFlow(): Flow {
  const userApi = UserApi.create(AppConfig.userApi);
  yield* fork(StartupFlows, userApi);
  watchForUpdates(EventLog.logError);
}
