// The app receives no push messages in a browser.
export type PushData = Record<string, unknown>;

export const getNotifyToken = async () => '';
export const askForPushPermission = async () => false;
export const clearBadge = async () => {};
export const clearNotifications = async () => {};
export const onPushMessage = (_onMessage: (data: PushData) => void) => () => {};
export const showNotification = async (
  _body: string,
  _data: Record<string, string>,
  _title?: string,
) => {};
export const onNotificationPress = (_onPress: () => void) => () => {};
export const takePressedNotification = async (): Promise<PushData | undefined> => undefined;
