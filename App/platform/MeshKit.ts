/** The `code` in the event `onEvent` that reports that the Bluetooth kit has started. */
export const KIT_STARTED = 1;
/**
 * The `code` of the events `onBluetoothChanged` and `onLocationChanged` when the user has switched Bluetooth or the
 * location off.
 */
export const SWITCHED_OFF = 0;

export type ContactInfo = { username?: unknown; userEmail?: unknown; email?: unknown };

/** A received message. Check all fields of its payload before using them, because the sender may have forged them. */
export type MeshMessage = {
  packetId: string;
  /** The kit's own id for the sender, not an e-mail address. */
  senderId?: string;
  payload?: { message?: unknown; senderId?: unknown; contactInfo?: ContactInfo };
};

export type MeshEvents = {
  onError: unknown;
  onEvent: { code: number };
  onDeviceFound: { userId: string };
  onDeviceDisconnect: { userId: string };
  sendMessageSuccess: { packetId: string };
  sendMessageFailure: { packetId: string };
  onMessageReceived: MeshMessage;
  onBroadcastMessageReceived: MeshMessage;
  onBluetoothChanged: { code: number };
  onLocationChanged: { code: number };
};

/**
 * Interface of the native module that sends messages between nearby phones over a Bluetooth mesh. `userId` is the kit's
 * own id for a user; the app identifies users by their e-mail address.
 *
 * To add such a module to the app, app.json also needs:
 * - iOS: `NSBluetoothAlwaysUsageDescription`, and the background modes `bluetooth-central` and `bluetooth-peripheral`
 *   (app.config.js removes all background modes but the one for push messages).
 * - Android: the permissions BLUETOOTH_SCAN, BLUETOOTH_ADVERTISE and BLUETOOTH_CONNECT. From Android 12 on, the app
 *   must also request them at runtime, as deviceChecks.ts does for the location.
 */
export type MeshKit = {
  init(runsInBackground: boolean): Promise<{ ok: boolean }>;
  /** Returns before the kit has started. Send messages only after the event `onEvent` with the code `KIT_STARTED`. */
  start(): void;
  stop(): void;
  /** Shuts the kit down. Before the next `start`, call `init` again. */
  destroy(): void;
  sendMessage(userId: string, text: string, email: string): Promise<{ packetId: string }>;
  sendBroadcastMessage(text: string, email: string): Promise<{ packetId: string }>;
  sendContactInfo(userId: string, info: { username: string; email: string }): Promise<unknown>;

  // The next three functions exist only on Android.
  checkBluetooth(): Promise<{ exists: boolean; isEnabled: boolean }>;
  enableBluetooth(): Promise<{ enabled: boolean }>;
  enableLocation(): Promise<{ enabled: boolean }>;

  // The next two functions exist only on iOS.
  /** Resolves to the permission for Bluetooth. 1: allowed; 2: the user was not asked yet; 0 or -1: refused. */
  checkBluetoothIos(): Promise<{ code: number }>;
  requestIosBluetoothPermission(): Promise<{ granted: boolean }>;

  addListener<Name extends keyof MeshEvents>(
    name: Name,
    listener: (event: MeshEvents[Name]) => void,
  ): { remove(): void };
};
