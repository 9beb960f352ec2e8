/*
 * Checks how MessageRouter admits, runs and answers requests. Each test builds its own router,
 * registers listeners or handlers on it and passes plain request objects to dispatch, so ids start
 * afresh and no place is taken at the beginning. The refusals come first: malformed requests, a
 * channel without a target, and too many at a time. Then come the order of listeners, the
 * replacing of handlers, decoding, and the release of places after failures.
 */
import { describe, expect, test, vi } from 'vitest';
import { logger } from '../logging/logger';
import { MessageRouter } from './MessageRouter';

const send = () => {};
const table = { tablePath: 'dev#eu-west-1#orders', requestId: 'a' };

describe('requests that are refused', () => {
  // The ids 1.5 and 0 fall at different checks: 1.5 is no safe integer, while 0 passes isRequest
  // and is refused because it is not above the starting #lastId of 0.
  test.each([
    { fault: 'nothing', request: undefined },
    { fault: 'an id that is no whole number', request: { id: 1.5, kind: 'send', channel: 'UI', args: [] } },
    { fault: 'an id of 0', request: { id: 0, kind: 'send', channel: 'UI', args: [] } },
    { fault: 'another kind', request: { id: 1, kind: 'event', channel: 'UI', args: [] } },
    { fault: 'no channel', request: { id: 1, kind: 'send', args: [] } },
    { fault: 'two arguments', request: { id: 1, kind: 'send', channel: 'UI', args: ['UI/QUERY', 'UI/PAUSE'] } },
  ])('$fault', async ({ request }) => {
    const router = new MessageRouter();
    const listener = vi.fn();
    router.on('UI', listener);
    await expect(router.dispatch(request, send)).rejects.toThrow('Invalid or repeated request');
    expect(listener).not.toHaveBeenCalled();
  });

  test('a channel that only the other kind of message serves; the id is used up all the same', async () => {
    const log = vi.spyOn(logger, 'error');
    const router = new MessageRouter();
    router.on('TRUNCATE_REQUEST', () => 'done');
    const request = { id: 5, kind: 'invoke', channel: 'TRUNCATE_REQUEST', args: [table] };
    await expect(router.dispatch(request, send)).rejects.toThrow('Unsupported browser operation: TRUNCATE_REQUEST');
    expect(log.mock.calls).toEqual([['A message of the page reached nobody', { channel: 'TRUNCATE_REQUEST' }]]);
    // dispatch stored id 5 before it looked for targets, so a repeat fails even with the kind that
    // the listener serves; 6 passes.
    await expect(router.dispatch({ ...request, kind: 'send' }, send)).rejects.toThrow('Invalid or repeated request');
    await expect(router.dispatch({ ...request, kind: 'send', id: 6 }, send)).resolves.toBe('done');
  });

  test('the 65th at a time, until another one ends', async () => {
    const router = new MessageRouter();
    const ends: (() => void)[] = [];
    router.on('TRUNCATE_REQUEST', () => new Promise<void>(resolve => ends.push(resolve)));
    let id = 0;
    const dispatch = () => {
      id += 1;
      return router.dispatch({ id, kind: 'send', channel: 'TRUNCATE_REQUEST', args: [table] }, send);
    };
    // Without a decoder, dispatch reaches the listener before its first await, so all 64 resolvers
    // are in ends once this line is done.
    const running = Array.from({ length: 64 }, dispatch);
    await expect(dispatch()).rejects.toThrow('Too many requests are running. Wait for an operation to finish.');

    ends[0]?.();
    await running[0];
    // The refused call used up id 65 but took no place, so this one has id 66 and fills the place
    // that running[0] left. Its resolver is the 65th in ends.
    const next = dispatch();
    for (const end of ends) end();
    await expect(Promise.all([...running, next])).resolves.toHaveLength(65);
  });
});

test('listeners run one after another in the order they came, each once, and the last one answers', async () => {
  const router = new MessageRouter();
  const steps: string[] = [];
  const slow = async () => {
    steps.push('slow begins');
    await Promise.resolve();
    steps.push('slow ends');
    return 1;
  };
  const removed = () => steps.push('removed');
  router.on('UI', slow);
  router.on('UI', removed);
  router.on('UI', (_event, command) => {
    steps.push(command);
    return 2;
  });
  // Registering slow again neither moves it nor adds a run; as the last listener it would make the
  // answer 1.
  router.on('UI', slow);
  router.removeListener('UI', removed);
  const answer = await router.dispatch({ id: 1, kind: 'send', channel: 'UI', args: ['UI/QUERY'] }, send);
  expect(steps).toEqual(['slow begins', 'slow ends', 'UI/QUERY']);
  expect(answer).toBe(2);
});

test('a channel has the newest handler, which gets decoded arguments and can send events to its page', async () => {
  const router = new MessageRouter();
  const sent = vi.fn();
  router.handle('READ_SECRET', () => ({ isProtected: false }));
  router.handle('READ_SECRET', (event, { name }) => {
    event.sender.send('CREATE_TABLE_ERROR', name);
    return { isProtected: true };
  });
  const request = { id: 1, kind: 'invoke', channel: 'READ_SECRET', args: ['a name'] };
  // Turns ['a name'] into [{ name: 'a name' }]; dispatch hands the first element to the handler.
  const decode = async (_channel: string, args: unknown[]) => args.map(name => ({ name }));
  await expect(router.dispatch(request, sent, decode)).resolves.toEqual({ isProtected: true });
  expect(sent).toHaveBeenCalledWith('CREATE_TABLE_ERROR', 'a name');

  router.removeHandler('READ_SECRET');
  await expect(router.dispatch({ ...request, id: 2 }, sent)).rejects.toThrow('Unsupported browser operation');
});

test('a failure of the decoder or of a handler reaches the caller and frees its place', async () => {
  const router = new MessageRouter();
  router.handle('OPEN_IN_BROWSER', () => {
    throw new Error('not here');
  });
  const request = { kind: 'invoke', channel: 'OPEN_IN_BROWSER', args: [] };
  const broken = () => Promise.reject(new Error('no such file'));
  // 65 rounds with two failures each. If either kind kept its place, 64 would be taken after 64
  // rounds, and round 65 would report too many requests.
  for (let id = 1; id <= 130; id += 2) {
    await expect(router.dispatch({ ...request, id }, send)).rejects.toThrow('not here');
    await expect(router.dispatch({ ...request, id: id + 1 }, send, broken)).rejects.toThrow('no such file');
  }
});
