// Starts the app and the sandbox, which imitates the real servers, for development. Unlike with start.ts, the browser
// reloads the app whenever a source file changes.
import { spawn } from 'node:child_process';
import { createServer } from 'node:net';
import { parseArgs } from 'node:util';
import { runSandbox } from '../sandbox/run.ts';

const { values } = parseArgs({ options: { port: { type: 'string', default: '4173' } } });

/** Returns the first free port from `first` on; for 0, any free port. */
const findFreePort = (first: number) =>
  new Promise<number>((resolve) => {
    const server = createServer();
    server.on('error', () => resolve(findFreePort(first + 1)));
    server.listen(first, () => {
      const address = server.address();
      server.close(() => resolve(typeof address === 'object' && address ? address.port : 8081));
    });
  });

const port = await findFreePort(Number(values.port));
const bundlerPort = await findFreePort(0);
const bundler = spawn('node_modules/.bin/expo', ['start', '--port', String(bundlerPort)], {
  stdio: ['ignore', 'pipe', 'inherit'],
  env: { ...process.env, EXPO_NO_TELEMETRY: '1', TIRO_BROWSER_BUILD: '1' },
});
bundler.stdout.on('data', (output: Buffer) => {
  process.stdout.write(output);
  // The bundler has just printed its own URL, under which the app finds no settings. So print the right URL below.
  if (output.includes('Logs for your project')) console.log(`\nOpen http://localhost:${port}`);
});
bundler.on('exit', () => process.exit());
await runSandbox(port, bundlerPort);
bundler.kill();
