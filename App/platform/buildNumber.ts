import { nativeBuildVersion } from 'expo-application';

/** Number of the installed app version. If the server requires a higher number, the user is asked to update the app. */
export const buildNumber = (): number | undefined => Number(nativeBuildVersion) || undefined;
