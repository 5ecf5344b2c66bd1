// The browser is the third platform: it follows every rule for "the other platforms".
export const isBrowser = true;
export const isAndroid = false;
export const isIos = false;
export const getDeviceType = (): 1 | 2 => 2;
export const clientName = 'ios';

export const deviceFacts = () => ({ os: 'Browser', model: navigator.userAgent });
export const isEmulator = () => false;
export const isTablet = async () => true; // nothing to lock: the window turns as its user likes

/** In bytes. The browser tells its memory only roughly, and not everywhere. */
export async function memoryAndFreeStorage() {
  const memory = 'deviceMemory' in navigator ? Number(navigator.deviceMemory) * 1024 ** 3 : 0;
  const { quota = 0, usage = 0 } = (await navigator.storage?.estimate()) ?? {};
  return [memory, quota - usage];
}
export const hasPlayServices = async () => true;
export async function cleanUpTmpDirectory(_except: (string | undefined)[]) {}
