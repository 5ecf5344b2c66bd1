// A fake Bluetooth network for tests. All of its devices run in one process. This file must import no code of the app
// (only types), because the browser tests also use it.
import type { MeshEvents, MeshKit, MeshMessage } from '../platform/MeshKit';

type AnyEvent = { name: keyof MeshEvents; event: unknown };

export type FakeBluetoothDevice = MeshKit & {
  id: string;
  /** Moves the device out of the range of all other devices, or back into it. */
  setInRange(isInRange: boolean): void;
  /** Sends an event to the app's listeners on this device, as the real Bluetooth kit does. */
  report<Name extends keyof MeshEvents>(name: Name, event: MeshEvents[Name]): void;
  /** Adds a listener for events of all names. */
  listen(listener: (event: AnyEvent) => void): void;
};

export function fakeBluetooth() {
  const devices = new Map<
    string,
    { isReachable: () => boolean; report: FakeBluetoothDevice['report'] }
  >();
  let packetCount = 0;

  function device(userId: string): FakeBluetoothDevice {
    const listeners = new Set<(event: AnyEvent) => void>();
    let isStarted = false;
    let isInRange = true;
    let isReachable = false;
    const reachableDevices = () =>
      [...devices].filter(([id, other]) => id !== userId && other.isReachable());

    const report: FakeBluetoothDevice['report'] = (name, event) =>
      // Reports the event later, because the real Bluetooth kit never reports an event during the call that causes it.
      void setTimeout(() => {
        for (const listener of listeners) listener({ name, event });
      });

    /** If this device has become reachable or unreachable, reports that to this device and to all others. */
    function updateReachability() {
      if (isReachable === (isStarted && isInRange)) return;
      isReachable = !isReachable;
      for (const [id, other] of reachableDevices()) {
        const name = isReachable ? 'onDeviceFound' : 'onDeviceDisconnect';
        report(name, { userId: id });
        other.report(name, { userId });
      }
    }
    function deliver(to: string, payload: MeshMessage['payload']) {
      const packetId = `packet-${(packetCount += 1)}`;
      const [, receiver] = reachableDevices().find(([id]) => id === to) ?? [];
      const isDelivered = isReachable && !!receiver;
      if (isDelivered)
        receiver.report('onMessageReceived', { packetId, senderId: userId, payload });
      return { packetId, isDelivered };
    }

    devices.set(userId, { isReachable: () => isReachable, report });
    return {
      id: userId,
      init: async () => ({ ok: true }),
      start() {
        isStarted = true;
        report('onEvent', { code: 1 });
        updateReachability();
      },
      stop() {
        isStarted = false;
        updateReachability();
      },
      destroy() {},
      async sendMessage(to, message, senderId) {
        const { packetId, isDelivered } = deliver(to, { message, senderId });
        report(isDelivered ? 'sendMessageSuccess' : 'sendMessageFailure', { packetId });
        return { packetId };
      },
      async sendBroadcastMessage(message, senderId) {
        const packetId = `packet-${(packetCount += 1)}`;
        for (const [, other] of reachableDevices()) {
          other.report('onBroadcastMessageReceived', { packetId, payload: { message, senderId } });
        }
        return { packetId };
      },
      async sendContactInfo(to, { username, email }) {
        deliver(to, { contactInfo: { username, userEmail: email } });
      },
      checkBluetooth: async () => ({ exists: true, isEnabled: true }),
      enableBluetooth: async () => ({ enabled: true }),
      enableLocation: async () => ({ enabled: true }),
      checkBluetoothIos: async () => ({ code: 1 }),
      requestIosBluetoothPermission: async () => ({ granted: true }),
      addListener(name, listener) {
        const filteringListener = (received: AnyEvent) => {
          if (received.name === name) listener(received.event as MeshEvents[typeof name]);
        };
        listeners.add(filteringListener);
        return { remove: () => void listeners.delete(filteringListener) };
      },

      setInRange(isNowInRange) {
        isInRange = isNowInRange;
        updateReachability();
      },
      report,
      listen: (listener) => void listeners.add(listener),
    };
  }
  return { device };
}
