import Constants from 'expo-constants';

/** What the stores tell versions of the app apart by; nothing in a development build. */
export function buildNumber(): number | undefined {
  const { ios, android } = Constants.platform ?? {};
  return Number(ios?.buildNumber ?? android?.versionCode) || undefined;
}
