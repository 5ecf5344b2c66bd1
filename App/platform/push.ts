import * as Notifications from 'expo-notifications';
import { defineTask } from 'expo-task-manager';
import { isIos } from './device';

export type PushData = Record<string, unknown>;

/** Returns the data of a push message. On iOS it is in the trigger's payload, on Android in `content.data`. */
function getPushData({ content, trigger }: Notifications.NotificationRequest): PushData {
  const payload = trigger && 'payload' in trigger ? trigger.payload : undefined;
  return { ...payload, ...content.data };
}

const TEXTLESS_MESSAGE_TASK = 'message-without-text';
const listeners = new Set<(data: PushData) => void>();

// iOS delivers push messages without a text only to a task, which must be defined while the app's scripts are loading.
if (isIos) {
  defineTask<Notifications.NotificationTaskPayload>(TEXTLESS_MESSAGE_TASK, async ({ data }) => {
    if (!('actionIdentifier' in data) && !data.notification)
      for (const listener of listeners) listener(data.data);
  });
}

/** Returns the token by which the server sends push messages to this device, or '' if it can't receive any. */
export async function getNotifyToken(): Promise<string> {
  try {
    const { data } = await Notifications.getDevicePushTokenAsync();
    return typeof data === 'string' ? data : '';
  } catch {
    return '';
  }
}

export async function askForPushPermission(): Promise<boolean> {
  const { granted, ios } = await Notifications.requestPermissionsAsync({
    ios: { allowAlert: true, allowBadge: true, allowSound: true },
  });
  return granted || ios?.status === Notifications.IosAuthorizationStatus.PROVISIONAL;
}

export const clearBadge = () => Notifications.setBadgeCountAsync(0);
export const clearNotifications = () => Notifications.dismissAllNotificationsAsync();

/**
 * Calls `onMessage` for each push message. On iOS, messages without a text come from `TEXTLESS_MESSAGE_TASK`, all
 * others from the listener. Returns a function that removes `onMessage` again.
 */
export function onPushMessage(onMessage: (data: PushData) => void) {
  const listener = Notifications.addNotificationReceivedListener(({ request }) =>
    onMessage(getPushData(request)),
  );
  listeners.add(onMessage);
  if (isIos) Notifications.registerTaskAsync(TEXTLESS_MESSAGE_TASK).catch(() => {}); // fails in Expo Go
  return () => {
    listener.remove();
    listeners.delete(onMessage);
  };
}

/** Shows a notification that doesn't come from the server, but from the app itself. */
export const showNotification = (body: string, data: Record<string, string>, title?: string) =>
  Notifications.scheduleNotificationAsync({ content: { title, body, data }, trigger: null });

export function onNotificationPress(onPress: () => void) {
  const listener = Notifications.addNotificationResponseReceivedListener(onPress);
  return () => listener.remove();
}

/**
 * Returns the data of the notification that the user has pressed last, also if the press has started the app. Returns
 * it only once.
 */
export async function takePressedNotification(): Promise<PushData | undefined> {
  const pressed = Notifications.getLastNotificationResponse()?.notification;
  Notifications.clearLastNotificationResponse();
  return pressed && getPushData(pressed.request);
}
