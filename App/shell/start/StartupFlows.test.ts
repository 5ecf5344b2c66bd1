import { expect, test, vi } from 'vitest';
import { testFeature } from '../../testing/testFeature';
import { ActionCreators } from '../store/ActionCreators';
import { combineFlows, handleEach } from '../store/flows';
import { StoreSelectors } from '../store/StoreSelectors';
import { StartupFlows } from './StartupFlows';

const feature = testFeature(
  combineFlows([StartupFlows, handleEach('HUBS_LIST_ATTEMPT', function* () {})]),
);
const isOnline = () => feature.read(StoreSelectors.getAppIsOnline);

test('while the app is offline, a new request immediately starts a connection check', async () => {
  feature.sandbox.fail({ path: '.', kind: 'none' });
  feature.send(ActionCreators.appCheckConnectivity(true));
  await vi.waitFor(() => expect(isOnline()).toBe(false));
  feature.sandbox.heal();
  feature.send(ActionCreators.hubsListAttempt());
  await vi.waitFor(() => expect(isOnline()).toBe(true), 2000);
});
