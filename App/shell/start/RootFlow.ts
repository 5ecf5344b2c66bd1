import { LoginFlows } from '../../account/LoginFlows';
import { watchGetCountryList } from '../../account/RegisterFlows';
import { UserFlows } from '../../account/UserFlows';
import { ForumFlows } from '../../forum/ForumFlows';
import { HubsFlows } from '../../hubs/HubsFlows';
import { JournalFlows } from '../../journal/JournalFlows';
import { LeFlows } from '../../library/LeFlows';
import { OfflineChatFlows } from '../../offline_chat/OfflineChatFlows';
import { PlannerFlows } from '../../planner/PlannerFlows';
import { TimetableFlows } from '../../planner/TimetableFlows';
import { findMeshKit } from '../../platform/Bridgefy';
import { watchForUpdates } from '../../platform/updates';
import * as AuthApi from '../../services/AuthApi';
import * as CountryApi from '../../services/CountryApi';
import * as ForumApi from '../../services/ForumApi';
import { AuthApiFixture, LeApiFixture, PlannerApiFixture } from '../../services/fixtures';
import * as LeApi from '../../services/LeApi';
import * as PlannerApi from '../../services/PlannerApi';
import * as SessionsApi from '../../services/SessionsApi';
import * as StoreApi from '../../services/StoreApi';
import * as UserApi from '../../services/UserApi';
import * as WebAppApi from '../../services/WebAppApi';
import { BgTaskFlows } from '../../storage/jobs/BgTaskFlows';
import { AppConfig, DebugConfig } from '../store/Config';
import { EventLog } from '../store/EventLog';
import { type Flow, forkForGood } from '../store/flows';
import { StartupFlows } from './StartupFlows';

/**
 * Starts every feature's flows, each beside the others, with one client for each service. Where several wait for one
 * action, the feature that stands first here hears it first.
 */
export function* RootFlow(): Flow {
  const canned = DebugConfig.useFixtures;
  const authApi = canned ? AuthApiFixture : AuthApi.create(AppConfig.authApi);
  const leApi = canned ? LeApiFixture : LeApi.create(AppConfig.leApi);
  const plannerApi = canned ? PlannerApiFixture : PlannerApi.create(AppConfig.plannerApi);
  const countryApi = CountryApi.create(AppConfig.countryApi);
  const forumApi = ForumApi.create(AppConfig.forumApi);
  const sessionsApi = SessionsApi.create(AppConfig.leApi);
  const storeApi = StoreApi.create(AppConfig.storeApi);
  const userApi = UserApi.create(AppConfig.userApi);
  const webAppApi = WebAppApi.create(AppConfig.webAppApi);

  yield* forkForGood(() => StartupFlows(userApi));
  yield* forkForGood(() => LoginFlows(authApi, userApi));
  yield* forkForGood(BgTaskFlows(leApi, plannerApi, userApi));
  yield* forkForGood(JournalFlows(leApi));
  yield* forkForGood(ForumFlows(forumApi));
  yield* forkForGood(LeFlows(leApi, storeApi));
  yield* forkForGood(OfflineChatFlows(findMeshKit(AppConfig.testMeshKit)));
  yield* forkForGood(PlannerFlows(plannerApi, webAppApi));
  yield* forkForGood(TimetableFlows(plannerApi));
  yield* forkForGood(HubsFlows(sessionsApi, plannerApi, leApi, webAppApi, userApi));
  yield* forkForGood(() => watchGetCountryList(countryApi));
  yield* forkForGood(() => UserFlows(userApi));
  watchForUpdates(EventLog.logError);
}
