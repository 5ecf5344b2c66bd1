import { requireOptionalNativeModule } from 'expo';
import type { MeshKit } from './MeshKit';

/** The kit, once a native module `Bridgefy` is linked into the build. None comes with the sources. */
export const findMeshKit = (_testKit: string): MeshKit | undefined =>
  requireOptionalNativeModule<MeshKit>('Bridgefy') ?? undefined;

export const NO_KIT = 'This version of the app was built without Bluetooth chat.';
