import { expect, test, vi } from 'vitest';
import { testFeature } from '../../testing/testFeature';
import { ActionCreators } from '../store/ActionCreators';
import { combineFlows, handleEach } from '../store/flows';
import { StoreSelectors } from '../store/StoreSelectors';
import { StartupFlows } from './StartupFlows';

const feature = testFeature(
  combineFlows([StartupFlows, handleEach('HUBS_LIST_ATTEMPT', function* () {})]),
);
/** Waits without advancing the simulated clock, unlike `vi.waitFor` with its usual interval. */
const waitUntilOnline = (isOnline: boolean) =>
  vi.waitFor(() => expect(feature.read(StoreSelectors.getAppIsOnline)).toBe(isOnline), {
    timeout: 18_000,
    interval: 0,
  });

test('while the app is offline, a new request immediately starts a connection check', async () => {
  // The clock stands still, so that the app doesn't repeat the connection check by itself.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  feature.sandbox.fail({ path: '.', kind: 'none' });
  feature.send(ActionCreators.appCheckConnectivity(true));
  await waitUntilOnline(false);
  feature.sandbox.heal();
  feature.send(ActionCreators.hubsListAttempt());
  await waitUntilOnline(true);
});
