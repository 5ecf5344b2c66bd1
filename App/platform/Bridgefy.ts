import { requireOptionalNativeModule } from 'expo';
import type { MeshKit } from './MeshKit';

/**
 * Returns the Bluetooth kit, or undefined if the app was built without the native module `Bridgefy`. The module is not
 * part of this repository.
 */
export const findMeshKit = (_testKitName: string): MeshKit | undefined =>
  requireOptionalNativeModule<MeshKit>('Bridgefy') ?? undefined;

export const MESH_KIT_MISSING = 'This version of the app was built without Bluetooth chat.';
