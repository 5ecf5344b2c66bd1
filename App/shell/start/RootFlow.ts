import { LoginFlows } from '../../account/signIn/LoginFlows';
import { UserFlows } from '../../account/UserFlows';
import { watchForUpdates } from '../../platform/updates';
import { rebuildApiClients } from '../../services/clients';
import { EventLog } from '../store/EventLog';
import { call, type Flow, forkWithRestart } from '../store/flows';
import type { FeatureFlows } from './FeatureFlows';
import { StartupFlows } from './StartupFlows';

type StartFeatures = typeof FeatureFlows;

/**
 * Starts the flows that the start-up and the sign-in page need, then the flows of all features. On the first visit in a
 * browser, `featureFlows` is a promise, because their script is still loading.
 */
export function* RootFlow(featureFlows: StartFeatures | Promise<StartFeatures>): Flow {
  rebuildApiClients();
  for (const flows of [StartupFlows, LoginFlows, UserFlows]) yield* forkWithRestart(flows);
  watchForUpdates(EventLog.logError);
  const startFeatures = yield* call(() => featureFlows);
  yield* startFeatures();
}
