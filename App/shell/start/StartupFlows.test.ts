import { expect, test, vi } from 'vitest';
import { testFeature } from '../../testing/testFeature';
import { ActionCreators as Do } from '../store/ActionCreators';
import { combineFlows, handleEach } from '../store/flows';
import { StoreSelectors } from '../store/StoreSelectors';
import { StartupFlows } from './StartupFlows';

const room = testFeature(
  combineFlows([StartupFlows, handleEach('HUBS_LIST_ATTEMPT', function* () {})]),
);
const isOnline = () => room.read(StoreSelectors.getAppIsOnline);

test('while the server seems unreachable, a new request checks the connection at once', async () => {
  room.sandbox.fail({ path: '.', kind: 'none' });
  room.send(Do.appCheckConnectivity(true));
  await vi.waitFor(() => expect(isOnline()).toBe(false));
  room.sandbox.heal();
  room.send(Do.hubsListAttempt());
  await vi.waitFor(() => expect(isOnline()).toBe(true), 2000);
});
