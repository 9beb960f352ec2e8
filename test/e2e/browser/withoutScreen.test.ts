/*
 * Runs the built program as a child process without a display and works with it from a separate
 * browser. The link that the program prints leads into a page, where the test opens a table and
 * switches on the MCP server. The port and token read there then serve an MCP client that talks to
 * the same process. The steps form one chain, from settings written before the start to an exit
 * with code 0 after SIGINT.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StreamableHTTPClientTransport } from '@modelcontextprotocol/sdk/client/streamableHttp.js';
import { expect, test } from 'vitest';
import { openKeyValueStore } from '../../../src/backend/connections/settings/openKeyValueStore';
import { findFreePort } from '../../support/findFreePort';
import { createHome, localProfile } from '../../support/home';
import { seedSampleTables } from '../../support/sampleTables';
import { startTableServer } from '../../support/tableServer';
import { startUserBrowser } from '../../support/window/openTab';

const region = 'eu-west-1';
const credentials = { accessKeyId: 'test', secretAccessKey: 'test' };

test('where there is no screen, the terminal says how to open the program in a browser', async () => {
  const [server, browser] = await Promise.all([startTableServer(), startUserBrowser()]);
  await seedSampleTables(server.url, { region, credentials, tables: ['orders'] });
  const home = await createHome({ config: localProfile('shop', server.url) });
  const directory = home.path('exports');
  // The file is expected within 15 seconds although the interval is 60 minutes, so the export has
  // to run soon after the start and not once an hour has passed.
  const schedule = { id: '1', tablePath: `shop#${region}#orders`, format: 'json', directory, every: { minutes: 60 } };
  await openKeyValueStore(join(home.dataDirectory, 'settings')).setItem('scheduledExports', [schedule]);
  // Taking both variables out keeps a developer's own X11 or Wayland session from reaching the
  // child process.
  const { DISPLAY: _, WAYLAND_DISPLAY: _2, ...environment } = home.environment;
  const program = spawn(process.execPath, ['dist/main.js'], { env: environment, stdio: ['ignore', 'pipe', 'inherit'] });
  let link = '';
  for await (const line of createInterface({ input: program.stdout })) {
    // A line without a link leaves the empty string, so reading goes on until the first match.
    link = /http:\S+/.exec(line)?.[0] ?? '';
    if (link) break;
  }

  // Whoever starts it on a server expects them also while nobody has a tab open.
  await expect.poll(() => readdir(directory).catch(() => []), { timeout: 15_000 }).toHaveLength(1);

  const page = await browser.openTab(link);
  await page.getByRole('treeitem', { name: 'orders' }).click();
  await page.getByRole('gridcell').first().waitFor();
  // Nobody else has them here.
  await page.getByRole('button', { name: 'Settings', exact: true }).click();
  await page.getByRole('button', { name: 'AI', exact: true }).click();
  const port = await findFreePort();
  await page.getByLabel('MCP server port', { exact: true }).fill(String(port));
  await page.getByRole('button', { name: 'Apply MCP server port' }).click();
  await page.getByRole('switch', { name: 'Enable MCP server' }).click({ force: true });
  const isRunning = page.getByText(`Running at http://127.0.0.1:${port}/mcp`).first();
  await isRunning.waitFor();
  await page.getByRole('button', { name: 'Show token' }).click();
  const token = await page.getByLabel('Bearer token', { exact: true }).inputValue();
  // Five reloads in a row must neither stop the server nor give it another token, because agents
  // keep the token in their own settings.
  for (let reload = 0; reload < 5; reload++) {
    await page.reload();
    await page.getByRole('button', { name: 'Settings', exact: true }).click();
  }
  await page.getByRole('button', { name: 'AI', exact: true }).click();
  await isRunning.waitFor();
  await page.getByRole('button', { name: 'Show token' }).click();
  expect(await page.getByLabel('Bearer token', { exact: true }).inputValue()).toBe(token);

  // With the page gone, the call below shows that the server does not depend on an open tab.
  await page.goto('about:blank');
  const agent = new Client({ name: 'agent', version: '1' });
  const requestInit = { headers: { Authorization: `Bearer ${token}` } };
  const transport = new StreamableHTTPClientTransport(new URL(`http://127.0.0.1:${port}/mcp`), { requestInit });
  await agent.connect(transport as Parameters<Client['connect']>[0]);
  const { content } = await agent.callTool({ name: 'list_tables', arguments: { profile: 'shop', region } });
  expect(JSON.stringify(content)).toContain('orders');
  await agent.close();
  await page.goBack();

  program.kill('SIGINT');
  // Listening after the kill is early enough: Node emits the exit in a later turn of the event
  // loop.
  const [exitCode] = await once(program, 'exit');
  expect(exitCode).toBe(0);
  await page.getByText('Sorvanta is disconnected').waitFor();
  await Promise.all([browser.close(), server.close(), home.dispose()]);
});
