import type { MeshKit } from './MeshKit';

/**
 * Returns undefined, because browsers can't reach nearby devices. Only end-to-end tests pass `testKitName`: the name of
 * a global variable that contains a simulated Bluetooth kit.
 */
export const findMeshKit = (testKitName: string): MeshKit | undefined =>
  testKitName ? Reflect.get(globalThis, testKitName) : undefined;

export const MESH_KIT_MISSING =
  'Bluetooth chat needs the app on a phone: a browser cannot reach the devices around it.';
