// The browser is the third platform: it follows every rule for "the other platforms".
export const isBrowser = true;
export const isAndroid = false;
export const isIos = false;
/** Only there Safari zooms into a field with small text, and the page stays so. */
export const isIphoneBrowser = !!globalThis.CSS?.supports?.('-webkit-touch-callout', 'none');
export const getDeviceType = (): 1 | 2 => 2;
export const clientName = 'ios';

/** The browser's own text names many others to please old sites; the first that fits is the one. */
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

export function deviceFacts(text = navigator.userAgent) {
  const [system = 'Browser'] = SYSTEMS.find(([, mark]) => mark.test(text)) ?? [];
  const [browser = 'Browser', mark] = BROWSERS.find(([, found]) => found.test(text)) ?? [];
  const model = `${browser} ${mark?.exec(text)?.[1] ?? ''}`.trim();
  return { os: system, model, name: undefined };
}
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
