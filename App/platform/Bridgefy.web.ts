import type { MeshKit } from './MeshKit';

/** Browsers have no Bluetooth kit. The end-to-end tests put a fake one into the global variable `testKit`. */
export const findMeshKit = (testKit: string): MeshKit | undefined =>
  testKit ? Reflect.get(globalThis, testKit) : undefined;

export const NO_KIT =
  'Bluetooth chat needs the app on a phone: a browser cannot reach the devices around it.';
