/*
 * Drives the rendered MCP server section against a fake platform, whose replies the tests release
 * by hand. That makes the time before an answer observable: a request stays pending until reply()
 * settles it. Changes from elsewhere are simulated by emitting MCP_SERVER_STATUS, and outgoing
 * requests are read back from the fake in the order they were sent.
 */
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { beforeEach, expect, test } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../../test/support/fakePlatform';
import type { McpServerReply, McpServerStatus } from '../../../../shared/protocol/agent';
import { setPlatform } from '../../../platform';
import { McpServerSection } from './McpServerSection';

/**
 * 43 characters, long enough to be masked as the first four and the last four: abcd…wxyz.
 */
const token = `abcd${'x'.repeat(35)}wxyz`;
/**
 * Disabled as well as stopped, which selects the longer status text with the advice to enable the
 * server.
 */
const stopped: McpServerStatus = {
  ...{ enabled: false, port: 41_961, allowWrites: false, token },
  ...{ url: 'http://127.0.0.1:41961/mcp', state: 'stopped' },
};

let fake: FakePlatform;
/**
 * Settles the latest request only, because each invoke overwrites it.
 */
let answer: (reply: McpServerReply) => void;

// The platform must be in place and answering before render, since the section asks for the status
// as soon as it mounts.
beforeEach(() => {
  fake = createFakePlatform();
  setPlatform(fake);
  fake.onInvoke(
    'MCP_SERVER_REQUEST',
    () =>
      new Promise(resolve => {
        answer = resolve;
      }),
  );
  render(<McpServerSection />);
});

const port = () => screen.getByRole<HTMLInputElement>('textbox', { name: 'MCP server port' });
/**
 * Wrapped in an async act, so that the state updates after the awaited invoke are flushed before
 * the next check.
 */
const reply = (status: McpServerStatus = stopped) => act(async () => answer({ action: 'status', status }));
const updates = () => fake.sentOn('MCP_SERVER_REQUEST').filter(({ action }) => action === 'update');

test('nothing can be changed before the state is known', async () => {
  // These same elements are checked again after the reply, so the section has to enable them in
  // place; replaced nodes would stay disabled here.
  const controls = [...screen.getAllByRole('switch'), port()] as HTMLInputElement[];
  expect(controls.every(({ disabled }) => disabled)).toBe(true);
  expect(screen.getByRole('status').textContent).toBe('Checking…');
  expect(screen.queryByText('Connect a client')).toBeNull();
  await reply();
  expect(screen.getByRole('status').textContent).toBe('Stopped: enable the server to let AI tools connect');
  expect(controls.some(({ disabled }) => disabled)).toBe(false);
});

test('a port counts when it is one, and survives what others change meanwhile', async () => {
  await reply();
  for (const typed of ['80', '70000', '12a']) {
    await userEvent.clear(port());
    await userEvent.type(port(), `${typed}{Enter}`);
    screen.getByText('Enter a port between 1024 and 65535.');
  }
  // Enter has already rejected 12a, so a port pushed from outside replaces that text and clears
  // the alert.
  act(() => fake.emit('MCP_SERVER_STATUS', { ...stopped, port: 5_000 }));
  expect([port().value, screen.queryByRole('alert')]).toEqual(['5000', null]);
  await userEvent.clear(port());
  await userEvent.type(port(), '8080 ');
  act(() => fake.emit('MCP_SERVER_STATUS', { ...stopped, port: 6_000 }));
  // Text still being typed outlives a pushed status. The trailing space shows that it is the raw
  // text; parsing trims it to 8080 on Enter.
  expect(port().value).toBe('8080 ');
  await userEvent.keyboard('{Enter}');
  expect(updates()).toEqual([{ action: 'update', settings: { port: 8_080 } }]);
  await reply({ ...stopped, port: 8_080 });
  // Enter and leaving the field both apply the port, yet neither sends the 8080 that the server
  // already has.
  await userEvent.type(port(), '{Enter}');
  await userEvent.tab();
  expect(updates()).toHaveLength(1);
});

test('a click on a switch counts, though it also applies the port that was just typed', async () => {
  await reply();
  await userEvent.clear(port());
  await userEvent.type(port(), '8080');
  await userEvent.click(screen.getByRole('switch', { name: 'Enable MCP server' }));
  // slice(1) drops the status request made on mount. The update is still unanswered here, so start
  // goes out without waiting for it.
  expect(fake.sentOn('MCP_SERVER_REQUEST').slice(1)).toEqual([
    { action: 'update', settings: { port: 8_080 } },
    { action: 'start' },
  ]);
});

test('the token is hidden, but copied as it is', async () => {
  await reply();
  expect(screen.getByLabelText<HTMLInputElement>('Bearer token').value).toBe('abcd…wxyz');
  // textContent leaves out the values of inputs, so this covers the texts around the field.
  expect(document.body.textContent).not.toContain(token);
  await userEvent.click(screen.getByRole('button', { name: 'Copy Cursor configuration' }));
  expect(JSON.parse(await fake.clipboard.readText())).toEqual({
    mcpServers: { sorvanta: { url: stopped.url, headers: { Authorization: `Bearer ${token}` } } },
  });
  await userEvent.click(screen.getByRole('button', { name: 'Regenerate token' }));
  await userEvent.click(screen.getByRole('button', { name: 'Cancel regenerate token' }));
  // Only the request made on mount: opening and cancelling the confirmation sends nothing.
  expect(fake.sentOn('MCP_SERVER_REQUEST')).toEqual([{ action: 'status' }]);
});
