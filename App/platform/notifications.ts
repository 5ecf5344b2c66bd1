import {
  addNotificationReceivedListener,
  clearLastNotificationResponse,
  getLastNotificationResponse,
} from 'expo-notifications';

/** What the notification carried whose press launched the app; answered once. */
export function takeLaunchNotification(): Record<string, unknown> | undefined {
  const data = getLastNotificationResponse()?.notification.request.content.data;
  clearLastNotificationResponse();
  return data;
}

export function onNotification(listener: () => void): () => void {
  const subscription = addNotificationReceivedListener(listener);
  return () => subscription.remove();
}
