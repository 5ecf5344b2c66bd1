// A fake Bluetooth network for tests, between any number of devices in one process. It imports no code of the app, so
// that the browser tests can use it, too.
import type { MeshEvents, MeshKit, MeshMessage } from '../platform/MeshKit';

type Heard = { name: keyof MeshEvents; event: unknown };

export type AirDevice = MeshKit & {
  id: string;
  /** Moves the device out of the range of all others, or back. */
  setInRange(isInRange: boolean): void;
  /** Sends an event to the device's listeners, as the Bluetooth kit does. */
  report<Name extends keyof MeshEvents>(name: Name, event: MeshEvents[Name]): void;
  /** Adds a listener for all events. */
  listen(listener: (heard: Heard) => void): void;
};

export function testAir() {
  const devices = new Map<string, { isHere: () => boolean; report: AirDevice['report'] }>();
  let packets = 0;

  function device(userId: string): AirDevice {
    const listeners = new Set<(heard: Heard) => void>();
    let runs = false;
    let isInRange = true;
    let isHere = false;
    const others = () => [...devices].filter(([id, other]) => id !== userId && other.isHere());

    const report: AirDevice['report'] = (name, event) =>
      // Asynchronous, because the real kit never reports an event during the call that causes it.
      void setTimeout(() => {
        for (const listener of listeners) listener({ name, event });
      });

    /** After a change, this device and the others are told that they have found or lost each other. */
    function appear() {
      if (isHere === (runs && isInRange)) return;
      isHere = !isHere;
      for (const [id, other] of others()) {
        const name = isHere ? 'onDeviceFound' : 'onDeviceDisconnect';
        report(name, { userId: id });
        other.report(name, { userId });
      }
    }
    function carry(to: string, payload: MeshMessage['payload']) {
      const packetId = `packet-${(packets += 1)}`;
      const [, receiver] = others().find(([id]) => id === to) ?? [];
      const arrives = isHere && !!receiver;
      if (arrives) receiver.report('onMessageReceived', { packetId, senderId: userId, payload });
      return { packetId, arrives };
    }

    devices.set(userId, { isHere: () => isHere, report });
    return {
      id: userId,
      init: async () => ({ ok: true }),
      start() {
        runs = true;
        report('onEvent', { code: 1 });
        appear();
      },
      stop() {
        runs = false;
        appear();
      },
      destroy() {},
      async sendMessage(to, message, senderId) {
        const { packetId, arrives } = carry(to, { message, senderId });
        report(arrives ? 'sendMessageSuccess' : 'sendMessageFailure', { packetId });
        return { packetId };
      },
      async sendBroadcastMessage(message, senderId) {
        const packetId = `packet-${(packets += 1)}`;
        for (const [, other] of others()) {
          other.report('onBroadcastMessageReceived', { packetId, payload: { message, senderId } });
        }
        return { packetId };
      },
      async sendContactInfo(to, { username, email }) {
        carry(to, { contactInfo: { username, userEmail: email } });
      },
      checkBluetooth: async () => ({ exists: true, isEnabled: true }),
      enableBluetooth: async () => ({ enabled: true }),
      enableLocation: async () => ({ enabled: true }),
      checkBluetoothIos: async () => ({ code: 1 }),
      requestIosBluetoothPermission: async () => ({ granted: true }),
      addListener(name, listener) {
        const own = (heard: Heard) => {
          if (heard.name === name) listener(heard.event as MeshEvents[typeof name]);
        };
        listeners.add(own);
        return { remove: () => void listeners.delete(own) };
      },

      setInRange(next) {
        isInRange = next;
        appear();
      },
      report,
      listen: (listener) => void listeners.add(listener),
    };
  }
  return { device };
}
