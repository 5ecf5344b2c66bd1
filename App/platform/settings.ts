import Constants from 'expo-constants';

/** The record that app.config.js put into this build. */
export async function readSettings(): Promise<Record<string, unknown>> {
  const settings: unknown = Constants.expoConfig?.extra?.settings;
  if (!settings || typeof settings !== 'object') {
    throw new Error('This build was made without a settings.json.');
  }
  return { ...settings };
}
