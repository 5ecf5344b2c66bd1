import type { MeshKit } from './MeshKit';

/** Browsers have no Bluetooth kit. In end-to-end tests, `testKit` is the name of a global variable with a fake one. */
export const findMeshKit = (testKit: string): MeshKit | undefined =>
  testKit ? Reflect.get(globalThis, testKit) : undefined;

export const NO_KIT =
  'Bluetooth chat needs the app on a phone: a browser cannot reach the devices around it.';
