import { requestCoarseLocation } from '../platform/coarseLocation';
import { isAndroid } from '../platform/device';
import type { MeshKit } from '../platform/MeshKit';

/** The reason why the chat can't start. `error` is shown on the chat's page, `alert` in a dialog. */
export type StartError = { alert?: string; error: string };

export const BLUETOOTH_OFF = 'Bluetooth needs to be enabled.';
export const LOCATION_OFF = 'Location needs to be enabled.';

const PERMISSION_DENIED = {
  alert:
    'Tiro requires Bluetooth permission to start chatting. You can enable this by going to Settings -> Tiro -> Bluetooth Sharing.',
  error: 'Tiro does not have permission to use Bluetooth.',
};

/** Whether Bluetooth is on. Never asks the user to switch Bluetooth on, unlike the checks below. */
export const isBluetoothOn = async (kit: MeshKit) =>
  isAndroid ? (await kit.checkBluetooth()).isEnabled : (await kit.checkBluetoothIos()).code === 1;

export async function checkAndroid(kit: MeshKit): Promise<StartError | undefined> {
  const { exists, isEnabled } = await kit.checkBluetooth();
  if (!exists || (!isEnabled && !(await kit.enableBluetooth()).enabled)) {
    return { alert: 'Bluetooth chatting requires Bluetooth to be enabled.', error: BLUETOOTH_OFF };
  }
  if (!(await kit.enableLocation()).enabled) {
    return {
      alert:
        'Bluetooth chatting requires location to be enabled. Please enable your location setting and try again.',
      error: LOCATION_OFF,
    };
  }
  const isAllowed = await requestCoarseLocation(
    'Tiro coarse location permission',
    'Tiro requires this for better accuracy when chatting with other users',
  );
  return isAllowed ? undefined : { error: 'Location permission is not granted.' };
}

export async function checkIos(kit: MeshKit): Promise<StartError | undefined> {
  const { code } = await kit.checkBluetoothIos();
  if (code === 1) return undefined;
  if (code === 2)
    return (await kit.requestIosBluetoothPermission()).granted ? undefined : PERMISSION_DENIED;
  if (code === 0 || code === -1) return PERMISSION_DENIED;
  return { alert: 'Something went wrong. Please try again later.', error: BLUETOOTH_OFF };
}
