// The browser is the third platform: it follows every rule for "the other platforms".
export const isBrowser = true;
export const getDeviceType = (): 1 | 2 => 2;
export const clientName = 'ios';
export const isIos = false;

export const deviceFacts = () => ({ os: 'Browser', model: navigator.userAgent });
export const isEmulator = () => false;
export const isTablet = async () => true; // nothing to lock: the window turns as its user likes
