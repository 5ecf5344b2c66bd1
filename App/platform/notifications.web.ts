// No push service reaches the browser.
export const takeLaunchNotification = (): Record<string, unknown> | undefined => undefined;
export const onNotification = (_listener: () => void) => () => {};
