import { requireOptionalNativeModule } from 'expo';
import type { MeshKit } from './MeshKit';

/** Returns undefined unless the build contains the native module `Bridgefy`, which is not part of the sources. */
export const findMeshKit = (_testKitName: string): MeshKit | undefined =>
  requireOptionalNativeModule<MeshKit>('Bridgefy') ?? undefined;

export const MESH_KIT_MISSING = 'This version of the app was built without Bluetooth chat.';
