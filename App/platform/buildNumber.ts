import { nativeBuildVersion } from 'expo-application';

/** The number of this version in the app store. If the server demands a higher one, the user must update the app. */
export const buildNumber = (): number | undefined => Number(nativeBuildVersion) || undefined;
