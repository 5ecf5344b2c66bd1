import { nativeBuildVersion } from 'expo-application';

/** What the stores tell versions of the app apart by. */
export const buildNumber = (): number | undefined => Number(nativeBuildVersion) || undefined;
