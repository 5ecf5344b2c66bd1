// Push messages: the device's token, permission, and what arrives.
import * as Notifications from 'expo-notifications';
import { defineTask } from 'expo-task-manager';
import { isIos } from './device';

export type PushData = Record<string, unknown>;

/** iOS hands over what a service sent beside the text, and only Expo's own service puts it into the content. */
function dataOf({ content, trigger }: Notifications.NotificationRequest): PushData {
  const payload = trigger && 'payload' in trigger ? trigger.payload : undefined;
  return { ...payload, ...content.data };
}

const SILENT = 'message-without-text';
const listeners = new Set<(data: PushData) => void>();

// iOS tells of messages without a text in this way only. It wants to know at once who hears them.
if (isIos) {
  defineTask<Notifications.NotificationTaskPayload>(SILENT, async ({ data }) => {
    if (!('actionIdentifier' in data) && !data.notification)
      for (const heard of listeners) heard(data.data);
  });
}

/** The token under which the services reach this device; empty when it has none. */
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

/** Messages that come while the app is open. */
export function onPushMessage(heard: (data: PushData) => void) {
  const listener = Notifications.addNotificationReceivedListener(({ request }) =>
    heard(dataOf(request)),
  );
  listeners.add(heard);
  if (isIos) Notifications.registerTaskAsync(SILENT).catch(() => {}); // in Expo's own app
  return () => {
    listener.remove();
    listeners.delete(heard);
  };
}

/** One that the app itself shows. */
export const showNotification = (body: string, data: Record<string, string>, title?: string) =>
  Notifications.scheduleNotificationAsync({ content: { title, body, data }, trigger: null });

export function onNotificationPress(heard: () => void) {
  const listener = Notifications.addNotificationResponseReceivedListener(heard);
  return () => listener.remove();
}

/** The data of the notification that was pressed last, or launched the app; answered once. */
export async function launchNotification(): Promise<PushData | undefined> {
  const pressed = Notifications.getLastNotificationResponse()?.notification;
  Notifications.clearLastNotificationResponse();
  return pressed && dataOf(pressed.request);
}
