// Like start.ts, but the bundler serves the page and reloads it whenever a source changes.
import { spawn } from 'node:child_process';
import { createServer } from 'node:net';
import { parseArgs } from 'node:util';
import { runSandbox } from '../sandbox/run.ts';

const { values } = parseArgs({ options: { port: { type: 'string', default: '4173' } } });

const freePort = () =>
  new Promise<number>((found) => {
    const server = createServer().listen(0, () => {
      const address = server.address();
      server.close(() => found(typeof address === 'object' && address ? address.port : 8081));
    });
  });

const port = await freePort();
const bundler = spawn('node_modules/.bin/expo', ['start', '--port', String(port)], {
  stdio: ['ignore', 'inherit', 'inherit'],
  env: { ...process.env, EXPO_NO_TELEMETRY: '1', TIRO_BROWSER_BUILD: '1' },
});
bundler.on('exit', () => process.exit());
await runSandbox(Number(values.port), port);
bundler.kill();
