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
 * Starts the flows that the start and the sign-in page need, then those of all features, whose script is still loading
 * on the first visit in a browser.
 */
export function* RootFlow(featureFlows: StartFeatures | Promise<StartFeatures>): Flow {
  rebuildApiClients();
  for (const flows of [StartupFlows, LoginFlows, UserFlows]) yield* forkWithRestart(flows);
  watchForUpdates(EventLog.logError);
  const startFeatures = yield* call(() => featureFlows);
  yield* startFeatures();
}
