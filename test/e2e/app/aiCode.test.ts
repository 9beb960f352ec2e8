import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Shop, startShop } from '../../support/shop';

let service: Server;
let shop: Shop;
let page: Page;
/** What the service answers next. */
let answer = '';
/**
 * The authorization header and the fields of the body side by side, so one comparison covers both.
 */
let received: unknown;

beforeAll(async () => {
  service = createServer(async (request, response) => {
    received = { key: request.headers.authorization, ...((await json(request)) as object) };
    response.end(answer);
  });
  // Port 0 lets the system pick a free one, which is known only once the server listens; the
  // shop's environment needs it.
  await new Promise<void>(resolve => service.listen(0, '127.0.0.1', resolve));
  shop = await startShop({
    environment: { SORVANTA_AI_STAND_IN: `http://127.0.0.1:${(service.address() as AddressInfo).port}` },
  });
  page = shop.program.page;
});
afterAll(async () => {
  await shop?.close();
  service?.close();
});

const button = (name: string) => page.getByRole('button', { name, exact: true });
const request = () => page.getByLabel('What the code should do');
const codeAnswer = (content: string) => JSON.stringify({ choices: [{ message: { content } }] });

/**
 * The answer has to be in place before the click. The wait looks for the first eight characters in
 * the editor, for example 'for (;;)' of the endless loop below.
 */
async function generate(code: string): Promise<void> {
  answer = codeAnswer(code);
  await button('Generate').click();
  await page.locator('.view-lines').getByText(code.slice(0, 8)).first().waitFor();
}

/**
 * Generated code has to be confirmed, so a run takes two clicks.
 */
async function run(): Promise<void> {
  await button('Run').click();
  await button('Run anyway').click();
}

test('a service writes code for the table, and the user runs what stands there', async () => {
  await page.getByRole('treeitem', { name: 'orders' }).click();
  await page.getByRole('gridcell').first().waitFor();
  await button('Sorvanta AI').click();
  // Declining leads back to the items and is not remembered as consent: the next click on the
  // button asks again.
  await button('Not now').click();
  await page.getByRole('gridcell').first().waitFor();
  await button('Sorvanta AI').click();
  await button('I understand the risks and I want to use Sorvanta AI').click();
  expect(await button('Generate').isDisabled()).toBe(true);
  await request().fill('Count');
  await page.keyboard.press('Enter');
  await page.getByRole('alert').getByText('OpenAI Key is missing!').waitFor();

  await button('Settings first').click();
  await page.getByLabel('OpenAI API key', { exact: true }).fill('sk-mine');
  await button('Sorvanta AI').click();
  await page.getByRole('combobox', { name: 'Language' }).selectOption('Javascript');
  // In a JavaScript replacement string `$&` stands for the matched text. A prompt built with a
  // plain replace would garble the request, so it has to arrive as typed.
  await request().fill('Count $& orders');
  // Not JSON at all, unlike what codeAnswer builds.
  answer = '<html>';
  await button('Generate').click();
  await page.getByRole('alert').getByText('The service answered, but not with code.').waitFor();

  await generate(
    'db.scan({ TableName: "orders" }).promise().then(({ Count }) => { throw new Error(`${Count} orders`) })',
  );
  // The prompt holds the table's description, then the request, then the advice for the chosen
  // language. The `s` flag lets `.*` run across lines.
  const content = expect.stringMatching(/"TableName":"orders".*input: Count \$& orders\..*Prefer promises/s);
  expect(received).toEqual({ key: 'Bearer sk-mine', model: 'gpt-4', messages: [{ role: 'system', content }] });
  await run();
  await page
    .getByRole('alert')
    .getByText(/^\d+ orders$/)
    .waitFor();

  // Replaces the generated code by hand, since the run has to take what stands in the editor. The
  // catch makes the run end well even when the empty key is refused, and the server's list of
  // calls shows that the deletion was really sent.
  await page.locator('.monaco-editor').first().click();
  await page.keyboard.press('Control+A');
  await page.keyboard.insertText('db.delete({ TableName: "orders" , Key: {} }).promise().catch(() => 1)');
  await run();
  await page.getByText('Done!').waitFor();
  expect(shop.server.calls.some(({ operation }) => operation === 'DeleteItem')).toBe(true);
});

test('generated code reaches neither the page nor the network, and the user can stop it', async () => {
  // `typeof` gives 'undefined' for a name that doesn't exist instead of throwing. The thrown error
  // carries the four results into the alert.
  await generate('throw new Error([typeof window, typeof document, typeof require, typeof localStorage].join())');
  await run();
  await page.getByRole('alert').getByText('undefined,undefined,undefined,undefined').waitFor();
  await generate('fetch("http://127.0.0.1:1/").catch(error => { throw new Error(`no ${error.name}`) })');
  await run();
  await page.getByRole('alert').getByText('no TypeError').waitFor();
  // This loop never gives control back, so Stop has to end it from outside. That Run returns shows
  // that the window itself stayed responsive.
  await generate('for (;;);');
  await run();
  await button('Stop').click();
  await button('Run').waitFor();
});
