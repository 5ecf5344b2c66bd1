import { execFileSync } from 'node:child_process';

/** Builds the web page of this folder, which contains the app's database, but not the rest of the app. */
export function exportDatabasePage(dist: string) {
  const args = ['export', '--platform', 'web', '--output-dir', dist, 'bench/database'];
  execFileSync(process.execPath, ['node_modules/expo/bin/cli', ...args], {
    env: { ...process.env, CI: '1', EXPO_NO_TELEMETRY: '1' },
    stdio: 'pipe',
  });
}
