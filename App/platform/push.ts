// Push messages: the device's token, permission, and what arrives.
import * as Notifications from 'expo-notifications';

export type PushData = Record<string, unknown>;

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
    heard(request.content.data ?? {}),
  );
  return () => listener.remove();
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
  const response = Notifications.getLastNotificationResponse();
  Notifications.clearLastNotificationResponse();
  return response?.notification.request.content.data;
}
