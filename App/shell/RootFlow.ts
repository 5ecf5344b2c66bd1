import { LoginFlows } from '../account/LoginFlows';
import { watchGetCountryList } from '../account/RegisterFlows';
import { UserFlows } from '../account/UserFlows';
import { LeFlows } from '../library/LeFlows';
import { OfflineChatFlows } from '../offline_chat/OfflineChatFlows';
import { findMeshKit } from '../platform/Bridgefy';
import { watchForUpdates } from '../platform/updates';
import * as AuthApi from '../services/AuthApi';
import * as CountryApi from '../services/CountryApi';
import { AuthApiFixture, LeApiFixture, PlannerApiFixture } from '../services/fixtures';
import * as LeApi from '../services/LeApi';
import * as PlannerApi from '../services/PlannerApi';
import * as StoreApi from '../services/StoreApi';
import * as UserApi from '../services/UserApi';
import { BgTaskFlows } from '../storage/jobs/BgTaskFlows';
import { AppConfig, DebugConfig } from './Config';
import { EventLog } from './EventLog';
import { type Flow, forkForGood } from './flows';
import { StartupFlows } from './StartupFlows';

/**
 * Starts every feature's flows, each beside the others, with one client for each service. Where several wait for one
 * action, the feature that stands first here hears it first.
 */
export function* RootFlow(): Flow {
  const userApi = UserApi.create(AppConfig.userApi);
  const leApi = DebugConfig.useFixtures ? LeApiFixture : LeApi.create(AppConfig.leApi);
  const authApi = DebugConfig.useFixtures ? AuthApiFixture : AuthApi.create(AppConfig.authApi);
  const plannerApi = DebugConfig.useFixtures
    ? PlannerApiFixture
    : PlannerApi.create(AppConfig.plannerApi);
  yield* forkForGood(() => StartupFlows(userApi));
  yield* forkForGood(() => LoginFlows(authApi, userApi));
  yield* forkForGood(BgTaskFlows(leApi, plannerApi, userApi));
  yield* forkForGood(LeFlows(leApi, StoreApi.create(AppConfig.storeApi)));
  yield* forkForGood(OfflineChatFlows(findMeshKit(AppConfig.testMeshKit)));
  yield* forkForGood(() => watchGetCountryList(CountryApi.create(AppConfig.countryApi)));
  yield* forkForGood(() => UserFlows(userApi));
  watchForUpdates(EventLog.logError);
}
