import { rmSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { runSandbox } from '../sandbox/run.ts';
import { buildWhenChanged } from './build.ts';

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '4173' },
    /** Deletes all changes to the sandbox's data, so that it starts with its sample data again. */
    reset: { type: 'boolean', default: false },
  },
});

if (values.reset) rmSync('.sandbox', { recursive: true, force: true });
if (!buildWhenChanged()) process.exit(1);
await runSandbox(Number(values.port));
