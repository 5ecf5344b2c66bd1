import { execFileSync } from 'node:child_process';

/** Exports this folder's page for whoever needs the database in a browser without the app. */
export function exportDatabasePage(dist: string) {
  const args = ['export', '--platform', 'web', '--output-dir', dist, 'bench/database'];
  execFileSync(process.execPath, ['node_modules/expo/bin/cli', ...args], {
    env: { ...process.env, CI: '1', EXPO_NO_TELEMETRY: '1' },
    stdio: 'pipe',
  });
}
