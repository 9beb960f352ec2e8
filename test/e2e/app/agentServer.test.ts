/*
 * Lets a real MCP client talk to the server inside the program while the window changes what that
 * client may do. The first test turns the server on, connects with the token from the settings,
 * tries a write before and after it is allowed, and undoes it in the window. The second test
 * builds on the first: it expects the server on the same port after a restart, then resets all
 * settings. Both therefore have to run in this order, with the shop, the port and the client
 * shared.
 */
import { createServer, type Server } from 'node:http';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StreamableHTTPClientTransport } from '@modelcontextprotocol/sdk/client/streamableHttp.js';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findFreePort } from '../../support/findFreePort';
import { type Shop, shopRegion, startShop } from '../../support/shop';

const orders = { profile: 'shop', region: shopRegion, table: 'orders' };

let shop: Shop;
let page: Page;
let client: Client;
let other: Server | undefined;
let freePort = 0;

beforeAll(async () => {
  shop = await startShop();
  page = shop.program.page;
  client = new Client({ name: 'test', version: '1' });
  // Chosen once, because the second test looks for the server on the port that the first one
  // entered.
  freePort = await findFreePort();
});
afterAll(async () => {
  await client?.close();
  await shop?.close();
  other?.close();
});

const button = (name: string) => page.getByRole('button', { name, exact: true });
const toggle = (name: string) => page.getByRole('switch', { name });
const port = () => page.getByLabel('MCP server port', { exact: true });
/** Waits until the server's own line says so. */
const reads = (text: string | RegExp) =>
  page.getByRole('region', { name: 'AI settings' }).getByRole('status').filter({ hasText: text }).waitFor();

/**
 * Waits for one of the three states the server can report, so that a test doesn't touch the
 * switches before the state is known.
 */
async function openSettings(): Promise<void> {
  await button('Settings').click();
  await button('AI').click();
  await reads(/Running at|Stopped|Error:/);
}

/**
 * The transport sends the token as a header with its requests. The cast concerns the type checker
 * alone and changes nothing at run time.
 */
async function connect(url: string, token: string): Promise<void> {
  const requestInit = { headers: { Authorization: `Bearer ${token}` } };
  const transport = new StreamableHTTPClientTransport(new URL(url), { requestInit });
  await client.connect(transport as Parameters<Client['connect']>[0]);
}

/**
 * Adds profile, region and table to every call; input comes last and would win over them. The
 * result is the text of the first content part: JSON where a tool succeeds, a plain sentence where
 * it refuses.
 */
async function call(name: string, input: object): Promise<string> {
  const { content } = await client.callTool({ name, arguments: { ...orders, ...input } });
  return (content as [{ text: string }])[0].text;
}

test('the user lets an agent in, then lets it write, and takes its change back', async () => {
  await openSettings();
  // Should another program have the port already, that is as good.
  other = createServer()
    .on('error', () => {})
    .listen(41_961, '127.0.0.1');
  // The port is taken at this point, by the server above or by whoever made its listen fail.
  // `force` skips Playwright's check that the switch itself would receive the click.
  await toggle('Enable MCP server').click({ force: true });
  await page.getByText('Another program uses this port. Enter another one.').waitFor();
  // 80 lies below the lowest port accepted, 1024. Enter submits here and the button does so below,
  // which covers both ways.
  await port().fill('80');
  await page.keyboard.press('Enter');
  await page.getByText('Enter a port between 1024 and 65535.').waitFor();
  await port().fill(String(freePort));
  await button('Apply MCP server port').click();
  await reads(`Running at http://127.0.0.1:${freePort}/mcp (read-only)`);

  await button('Show token').click();
  const token = await page.getByLabel('Bearer token', { exact: true }).inputValue();
  await connect(`http://127.0.0.1:${freePort}/mcp`, token);
  expect(await call('list_tables', {})).toContain('"orders"');
  // The token lets its holder in, so it must not end up in the log.
  expect(await shop.program.log()).not.toContain(token);
  const query = {
    keyConditionExpression: '#id = :id',
    expressionAttributeNames: { '#id': 'orderId' },
    expressionAttributeValues: { ':id': 'O-50010' },
  };
  // No index is named here: the tool has to find out by itself that orderId is the key of
  // by-order-id.
  expect(JSON.parse(await call('explain_query', query))).toMatchObject({ operation: 'Query', index: 'by-order-id' });
  const { items } = JSON.parse(await call('query', { ...query, indexName: 'by-order-id' }));
  // The query went by orderId, but reading and updating an item needs the table's own key,
  // customerId with createdAt. The old status is kept for the checks of the refusal and the undo.
  const { customerId, createdAt, status } = items[0];
  const key = { customerId, createdAt };
  const change = {
    key,
    updateExpression: 'SET #s = :s',
    expressionAttributeNames: { '#s': 'status' },
    expressionAttributeValues: { ':s': 'seen by an agent' },
  };
  const statusNow = async () => JSON.parse(await call('get_item', { key })).item.status;

  // A refusal comes back as a normal result rather than an exception, so the next line also checks
  // that nothing was written.
  expect(await call('update_item', change)).toMatch(/^update_item is disabled/);
  expect(await statusNow()).toBe(status);
  await toggle('Allow writes through the MCP server').click({ force: true });
  await reads('(writes allowed)');
  expect(JSON.parse(await call('update_item', change))).toMatchObject({ ok: true, previous: { status } });
  expect(await statusNow()).toBe('seen by an agent');

  await button('Tables').click();
  await page.getByRole('treeitem', { name: 'orders' }).click();
  await page.getByRole('tabpanel').getByRole('button', { name: 'History' }).click();
  await button('Undo last').click();
  // The undo runs on after the click, hence the polling until the old status is back.
  await expect.poll(statusNow).toBe(status);
  await button('Close').click();

  await openSettings();
  await toggle('Allow writes through the MCP server').click({ force: true });
  await reads('(read-only)');
  // The client is still connected, so withdrawing the permission has to work without a new
  // connection.
  expect(await call('update_item', change)).toMatch(/^update_item is disabled/);
  await button('Regenerate token').click();
  await button('Confirm regenerate token').click();
  await page.getByText('New token generated.').waitFor();
  // The client goes on sending the old token, which has to stop working at once.
  await expect(call('list_tables', {})).rejects.toThrow(/Unauthorized/);
});

test('the server comes back with the program, and goes with a reset', async () => {
  // A restart gives a new page, and the helpers above read this variable at each call.
  page = await shop.program.restart();
  await openSettings();
  await reads(`Running at http://127.0.0.1:${freePort}/mcp (read-only)`);
  for (const key of ['F10', 'ArrowRight', 'r', 'Enter']) await page.keyboard.press(key);
  await page.getByRole('dialog').getByRole('button', { name: 'Reset all settings', exact: true }).click();
  // A status of whatever kind means that something still listens. fetch rejects when no connection
  // comes about, and that becomes 'nobody'.
  const answer = () =>
    fetch(`http://127.0.0.1:${freePort}/mcp`).then(
      ({ status }) => status,
      () => 'nobody',
    );
  await expect.poll(answer).toBe('nobody');
});
