/** The chat is running. */
export const RUNNING = 1;
/** Bluetooth or location was switched off. */
export const OFF = 0;

export type ContactInfo = { username?: unknown; userEmail?: unknown; email?: unknown };

/** What a device received. The payload comes from somebody else's phone: nothing in it is certain. */
export type MeshMessage = {
  packetId: string;
  /** The sender's id in the kit. */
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
 * A Bluetooth mesh that carries messages between phones nearby: a native module with these functions and events. Users
 * are addressed by the id that the kit gives them (`userId`), and know each other by their e-mail address.
 *
 * Besides the kit, the app then needs in app.json, for iOS `NSBluetoothAlwaysUsageDescription` and the background modes
 * `bluetooth-central` and `bluetooth-peripheral` (app.config.js leaves only messages there), for Android the permissions
 * BLUETOOTH_SCAN, BLUETOOTH_ADVERTISE and BLUETOOTH_CONNECT. From Android 12 on it asks for these three while it runs,
 * as deviceChecks.ts does for the place.
 */
export type MeshKit = {
  init(inBackground: boolean): Promise<{ ok: boolean }>;
  /** Confirmed by `onEvent`. */
  start(): void;
  stop(): void;
  /** Forgets its user; it must be initialised again. */
  destroy(): void;
  sendMessage(userId: string, text: string, email: string): Promise<{ packetId: string }>;
  sendBroadcastMessage(text: string, email: string): Promise<{ packetId: string }>;
  sendContactInfo(userId: string, info: { username: string; email: string }): Promise<unknown>;

  // Android
  checkBluetooth(): Promise<{ exists: boolean; isEnabled: boolean }>;
  enableBluetooth(): Promise<{ enabled: boolean }>;
  enableLocation(): Promise<{ enabled: boolean }>;

  // iOS
  /** 1: ready; 2: the user was not asked yet; 0 and -1: refused. */
  checkBluetoothIos(): Promise<{ code: number }>;
  requestIosBluetoothPermission(): Promise<{ granted: boolean }>;

  addListener<Name extends keyof MeshEvents>(
    name: Name,
    listener: (event: MeshEvents[Name]) => void,
  ): { remove(): void };
};
