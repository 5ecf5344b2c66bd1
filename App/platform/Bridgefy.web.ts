import type { MeshKit } from './MeshKit';

/**
 * In end-to-end tests, returns a simulated Bluetooth kit: the global variable with the name `testKitName`. Outside of
 * tests, `testKitName` is '', and this returns undefined, because browsers can't reach nearby devices.
 */
export const findMeshKit = (testKitName: string): MeshKit | undefined =>
  testKitName ? Reflect.get(globalThis, testKitName) : undefined;

export const MESH_KIT_MISSING =
  'Bluetooth chat needs the app on a phone: a browser cannot reach the devices around it.';
