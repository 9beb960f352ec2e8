/*
 * Checks the round trip between a page's channel client and the reactions and answers that a test
 * registers, including the rejection of an invoke without an answer.
 */
import { expect, test, vi } from 'vitest';
import { createFakePlatform } from './fakePlatform';

test('a page and its scripted backend talk over the channels', async () => {
  const fake = createFakePlatform();
  const seen = vi.fn();
  fake.onSend('PAUSE_STREAM_REQUEST', requestId => fake.emit('PROFILE_LOADED', requestId));
  fake.onInvoke('OPEN_IN_BROWSER', () => undefined);

  // Listening has to come first: the reaction runs inside send and emits at once, so a later
  // listener would miss it.
  fake.channelClient.on('PROFILE_LOADED', seen);
  fake.channelClient.send('PAUSE_STREAM_REQUEST', 'one');
  await fake.channelClient.invoke('OPEN_IN_BROWSER');

  expect(seen.mock.calls).toEqual([[{}, 'one']]);
  expect(fake.sentOn('PAUSE_STREAM_REQUEST')).toEqual(['one']);
  expect(fake.sent.at(-1)).toEqual({ channel: 'OPEN_IN_BROWSER', payload: undefined });
  await expect(fake.channelClient.invoke('MCP_SERVER_REQUEST', { action: 'status' })).rejects.toThrow(
    'The test gave no answer for MCP_SERVER_REQUEST',
  );
});
