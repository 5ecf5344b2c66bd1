export const isBrowser = true;
/** In a browser, `isAndroid` and `isIos` are always false, also on a phone. */
export const isAndroid = false;
export const isIos = false;
/**
 * Whether this is a browser on an iPhone or iPad. Such a browser zooms into a text field whose font is smaller than
 * 16 px, and doesn't zoom out again.
 */
export const isIphoneBrowser = !!globalThis.CSS?.supports?.('-webkit-touch-callout', 'none');
/** In a browser, the app identifies itself to the server as iOS. */
export const getDeviceType = (): 1 | 2 => 2;
export const clientName = 'ios';

/** The first match counts: for compatibility, most browsers also name other browsers in their user agent. */
const BROWSERS = [
  ['Edge', /Edg\w*\/(\d+)/],
  ['Opera', /OPR\/(\d+)/],
  ['Firefox', /(?:Firefox|FxiOS)\/(\d+)/],
  ['Chrome', /(?:Chrome|CriOS)\/(\d+)/],
  ['Safari', /Version\/(\d+).*Safari/],
] as const;
const SYSTEMS = [
  ['iOS', /iPhone|iPad/],
  ['Android', /Android/],
  ['Windows', /Windows/],
  ['macOS', /Mac OS X/],
  ['ChromeOS', /CrOS/],
  ['Linux', /Linux/],
] as const;

export function getDeviceInfo(userAgent = navigator.userAgent) {
  const [system = 'Browser'] = SYSTEMS.find(([, pattern]) => pattern.test(userAgent)) ?? [];
  const [browser = 'Browser', pattern] =
    BROWSERS.find(([, pattern]) => pattern.test(userAgent)) ?? [];
  const model = `${browser} ${pattern?.exec(userAgent)?.[1] ?? ''}`.trim();
  return { os: system, model, name: undefined };
}
export const isEmulator = () => false;
export const isTablet = async () => true; // like on a tablet, the app is not locked to portrait

/** Both values are in bytes. Browsers round the memory; some don't report it, and then it is 0. */
export async function getMemoryAndFreeStorage() {
  const memory = 'deviceMemory' in navigator ? Number(navigator.deviceMemory) * 1024 ** 3 : 0;
  const { quota = 0, usage = 0 } = (await navigator.storage?.estimate()) ?? {};
  return [memory, quota - usage];
}
export const hasPlayServices = async () => true;
export async function cleanUpTmpDirectory(_fileNamesToKeep: (string | undefined)[]) {}
