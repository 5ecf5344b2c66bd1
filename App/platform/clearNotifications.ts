import { dismissAllNotificationsAsync } from 'expo-notifications';

/** Takes away everything the app has shown in the device's list of notifications. */
export const clearNotifications = (): Promise<void> => dismissAllNotificationsAsync();
