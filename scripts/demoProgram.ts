import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { homedir } from 'node:os';
import { createHome, localProfile } from '../test/support/home';
import { seedSampleTables } from '../test/support/sampleTables';
import { startTableServer } from '../test/support/tableServer';

const region = 'eu-west-1';
const server = await startTableServer();
await seedSampleTables(server.url, { region, credentials: { accessKeyId: 'demo', secretAccessKey: 'demo' } });
// What the user saves stays in their real home. A home of its own keeps the user's profiles and settings out of the demonstration.
const home = await createHome({ config: localProfile('demo', server.url) });

const { SORVANTA_BROWSER, SORVANTA_BROWSER_ARGUMENTS } = process.env;
const program = spawn(process.execPath, ['dist/main.js'], {
  stdio: 'inherit',
  env: { SORVANTA_BROWSER, SORVANTA_BROWSER_ARGUMENTS, SORVANTA_SAVE_DIRECTORY: homedir(), ...home.environment },
});
// The program ends in good order by itself; the demonstration waits for it.
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => program.kill(signal));
const [exitCode] = await once(program, 'exit');
await Promise.all([server.close(), home.dispose()]);
process.exitCode = exitCode ?? 0;
