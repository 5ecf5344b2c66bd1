import { LoginFlows } from '../account/LoginFlows';
import { watchGetCountryList } from '../account/RegisterFlows';
import { UserFlows } from '../account/UserFlows';
import { LeFlows } from '../library/LeFlows';
import { PlannerFlows } from '../planner/PlannerFlows';
import { TimetableFlows } from '../planner/TimetableFlows';
import { watchForUpdates } from '../platform/updates';
import * as AuthApi from '../services/AuthApi';
import * as CountryApi from '../services/CountryApi';
import { AuthApiFixture, LeApiFixture, PlannerApiFixture } from '../services/fixtures';
import * as LeApi from '../services/LeApi';
import * as PlannerApi from '../services/PlannerApi';
import * as StoreApi from '../services/StoreApi';
import * as UserApi from '../services/UserApi';
import * as WebAppApi from '../services/WebAppApi';
import { BgTaskFlows } from '../storage/jobs/BgTaskFlows';
import { AppConfig, DebugConfig } from './Config';
import { EventLog } from './EventLog';
import { type Flow, fork } from './flows';
import { StartupFlows } from './StartupFlows';

/** Starts every feature's flows, each beside the others, with one client for each service. */
export function* RootFlow(): Flow {
  const userApi = UserApi.create(AppConfig.userApi);
  const leApi = DebugConfig.useFixtures ? LeApiFixture : LeApi.create(AppConfig.leApi);
  const authApi = DebugConfig.useFixtures ? AuthApiFixture : AuthApi.create(AppConfig.authApi);
  const plannerApi = DebugConfig.useFixtures
    ? PlannerApiFixture
    : PlannerApi.create(AppConfig.plannerApi);
  yield* fork(StartupFlows, userApi);
  yield* fork(LoginFlows, authApi, userApi);
  yield* fork(BgTaskFlows(leApi, plannerApi, userApi));
  yield* fork(watchGetCountryList, CountryApi.create(AppConfig.countryApi));
  yield* fork(UserFlows, userApi);
  yield* fork(LeFlows(leApi, StoreApi.create(AppConfig.storeApi)));
  yield* fork(PlannerFlows(plannerApi, WebAppApi.create(AppConfig.webAppApi)));
  yield* fork(TimetableFlows(plannerApi));
  watchForUpdates(EventLog.logError);
}
