import type { MeshKit } from './MeshKit';

/** A browser has no such radio. The journeys bring a kit of their own, under the name that their settings give. */
export const findMeshKit = (testKit: string): MeshKit | undefined =>
  testKit ? Reflect.get(globalThis, testKit) : undefined;

export const NO_KIT =
  'Bluetooth chat needs the app on a phone: a browser cannot reach the devices around it.';
