import Constants from 'expo-constants';

/** The settings that app.config.js has put into the app; null if there was no settings.json when it was built. */
export async function readSettings(): Promise<Record<string, unknown> | null> {
  const settings: unknown = Constants.expoConfig?.extra?.settings;
  return settings && typeof settings === 'object' ? { ...settings } : null;
}
