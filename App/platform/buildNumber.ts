import { nativeBuildVersion } from 'expo-application';

/** The app store's number for this version. It decides whether the user must update the app. */
export const buildNumber = (): number | undefined => Number(nativeBuildVersion) || undefined;
