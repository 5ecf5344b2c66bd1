import Constants from 'expo-constants';

/** The record that app.config.js put into this build; nothing when it was made without a settings.json. */
export async function readSettings(): Promise<Record<string, unknown> | null> {
  const settings: unknown = Constants.expoConfig?.extra?.settings;
  return settings && typeof settings === 'object' ? { ...settings } : null;
}
