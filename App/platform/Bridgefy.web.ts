import type { MeshKit } from './MeshKit';

/**
 * Returns undefined, because browsers can't reach nearby devices. In end-to-end tests, returns a simulated Bluetooth
 * kit: `testKitName` is the name of the global variable that contains it. Outside of tests, it is ''.
 */
export const findMeshKit = (testKitName: string): MeshKit | undefined =>
  testKitName ? Reflect.get(globalThis, testKitName) : undefined;

export const MESH_KIT_MISSING =
  'Bluetooth chat needs the app on a phone: a browser cannot reach the devices around it.';
