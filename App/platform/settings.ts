import Constants from 'expo-constants';

/** Returns the settings that app.config.js has built into the app; null if it was built without a settings.json. */
export async function readSettings(): Promise<Record<string, unknown> | null> {
  const settings: unknown = Constants.expoConfig?.extra?.settings;
  return settings && typeof settings === 'object' ? { ...settings } : null;
}
