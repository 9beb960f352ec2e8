/*
 * Tests the message channels between a page and the process that hosts its window, using a real
 * window and a tiny page that starts sending while it loads. Plain messages go through send and
 * on, requests through invoke and the handler set by answer. The tests share one window and one
 * list of reported errors, so whoever causes an error has to take it out again. Requests also
 * serve as a signal that earlier messages have arrived.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ShellWindow } from '../../../src/shell/desktop/types';
import { startShellApp, type TestShell } from '../../support/window/startShellApp';

/** Sends before anything is connected, and keeps what it hears. */
const page = `<!doctype html><title>Channels</title><script>
  const shell = window.__sorvantaShell;
  const heard = [];
  for (const channel of ['PROFILE_LOADED', 'PROFILES_RESULT']) shell.on(channel, payload => heard.push(payload));
  for (let number = 1; number <= 50; number += 1) shell.send('PAUSE_STREAM_REQUEST', String(number));
</script>`;

let shell: TestShell;
let window: ShellWindow;
const paused: string[] = [];

beforeAll(async () => {
  shell = await startShellApp({ 'index.html': page });
  // Listens before the window exists, because the script of the page sends its 50 messages as soon
  // as it runs.
  shell.app.channels.on('PAUSE_STREAM_REQUEST', (_event, id) => paused.push(id));
  window = shell.app.createWindow({ width: 800, height: 600 });
  // Nothing can receive this yet. It has to be kept and delivered ahead of what follows the load.
  window.page.send('PROFILE_LOADED', 'sent before there was a page');
  await window.page.load('/');
});
afterAll(() => shell.stop());

/** The handler that a test gives to the one channel that it uses. */
function answer(handler: (payload: unknown) => unknown): void {
  // The last test counts on a later handler taking the place of an earlier one. The cast lets
  // handlers return data that the type of the channel does not foresee.
  shell.app.channels.handle('EXECUTE_OPERATION', (_event, payload) => handler(payload) as never);
}

test('keeps messages in order, from the first moment on', async () => {
  for (let number = 1; number <= 50; number += 1) window.page.send('PROFILE_LOADED', String(number));
  answer(() => undefined);
  // The answer to this request travels behind the messages sent before it, so once it is there,
  // both lists can be compared without polling.
  await window.page.executeJavaScript(`shell.invoke('EXECUTE_OPERATION')`);
  const numbers = Array.from({ length: 50 }, (_, index) => String(index + 1));
  expect(paused).toEqual(numbers);
  expect(await window.page.executeJavaScript('heard')).toEqual(['sent before there was a page', ...numbers]);
});

test('carries every kind of data both ways', async () => {
  let received: unknown;
  answer(payload => {
    received = payload;
    return payload;
  });
  // The page compares the returned copy itself, so that just a boolean has to come back through
  // executeJavaScript. The check with in is needed because a lost key and an undefined value would
  // otherwise look alike.
  const isSame = await window.page.executeJavaScript(`
    const sent = { date: new Date(5), bytes: new Uint8Array([1, 255]), big: 12345678901234567890n, set: new Set([1]),
      map: new Map([[{ a: 1 }, NaN]]), missing: undefined, none: null, list: [-Infinity, 'ü'] };
    shell.invoke('EXECUTE_OPERATION', sent).then(back =>
      back.date.getTime() === 5 && back.bytes[1] === 255 && back.big === sent.big && back.set.has(1) &&
      Number.isNaN([...back.map.values()][0]) && 'missing' in back && back.none === null && back.list[0] === -Infinity)`);
  expect(isSame).toBe(true);
  // Bytes from the page arrive as a Buffer on this side. toEqual ignores undefined properties, so
  // the key named missing is really tested by the page above.
  expect(received).toEqual({
    date: new Date(5),
    bytes: Buffer.from([1, 255]),
    big: 12345678901234567890n,
    set: new Set([1]),
    map: new Map([[{ a: 1 }, Number.NaN]]),
    missing: undefined,
    none: null,
    list: [Number.NEGATIVE_INFINITY, 'ü'],
  });
});

test('has no limit for the size of a message or the number of requests', async () => {
  answer(async payload => {
    // The delay keeps the 101 requests open side by side, one with 20 million characters and 100
    // with a single one. Each must get its own length back.
    await new Promise(resolve => setTimeout(resolve, 20));
    return (payload as string).length;
  });
  const lengths = await window.page.executeJavaScript(
    `Promise.all([20_000_000, ...Array(100).fill(1)].map(length => shell.invoke('EXECUTE_OPERATION', 'x'.repeat(length))))`,
  );
  expect(lengths).toEqual([20_000_000, ...Array(100).fill(1)]);
});

test.each([
  { fault: 'a failing handler', code: `shell.invoke('EXECUTE_OPERATION')`, message: 'Exactly this.' },
  {
    fault: 'no handler',
    code: `shell.invoke('METRICS_REQUEST')`,
    message: 'Nothing answers "METRICS_REQUEST".',
    reported: [{ channel: 'METRICS_REQUEST' }],
  },
  { fault: 'no service', code: `shell.call('unheard')`, message: 'There is no service "unheard".' },
  {
    fault: 'code as payload',
    code: `shell.invoke('EXECUTE_OPERATION', () => {})`,
    message: 'Only data can be sent to Sorvanta',
  },
])('tells the page of $fault in its own words', async ({ code, message, reported = [] }) => {
  answer(() => {
    throw new Error('Exactly this.');
  });
  // Success and failure both end as a string, so a request that wrongly succeeds shows up as no
  // failure instead of passing.
  expect(await window.page.executeJavaScript(`${code}.then(() => 'no failure', error => error.message)`)).toBe(message);
  // Emptying the shared list leaves nothing for the next case. An error thrown by a handler goes
  // to the page and is expected not to be reported here.
  expect(shell.errors.splice(0)).toEqual(reported);
});

test('survives a listener that fails, and reports it', async () => {
  const heard: unknown[] = [];
  const fail = () => {
    throw new Error('broken listener');
  };
  const listen = (_event: unknown, payload: unknown) => heard.push(payload);
  // The failing listener comes first, so the second one hears the payload only if the failure does
  // not end the round.
  shell.app.channels.on('SET_PROXY', fail);
  shell.app.channels.on('SET_PROXY', listen);
  answer(() => undefined);
  await window.page.executeJavaScript(`shell.send('SET_PROXY', 'proxy'); shell.invoke('EXECUTE_OPERATION')`);
  expect(heard).toEqual(['proxy']);
  expect(shell.errors.splice(0)).toEqual([new Error('broken listener')]);
});

test('lives on when the page reloads, and leaves the old document its answers', async () => {
  let answerLate = () => {};
  answer(
    () =>
      new Promise(resolve => {
        answerLate = () => resolve('late');
      }),
  );
  let destroyed = false;
  window.page.once('destroyed', () => {
    destroyed = true;
  });
  // The closing 0 becomes the result of the script. Without it, executeJavaScript would wait for
  // the request, which stays unanswered until after the reload.
  await window.page.executeJavaScript(`shell.invoke('EXECUTE_OPERATION'); 0`);
  const events: string[] = [];
  for (const event of ['document-ready', 'document-gone'] as const) window.page.on(event, () => events.push(event));
  const loaded = new Promise<void>(resolve => window.page.once('load-finished', resolve));
  // The timer lets this call finish before the reload takes its document away.
  await window.page.executeJavaScript('setTimeout(() => location.reload())');
  await loaded;
  // This answer belongs to a request of the old document. It must not reach the new one, whose own
  // request has to give new.
  answerLate();
  answer(() => 'new');
  expect(await window.page.executeJavaScript(`shell.invoke('EXECUTE_OPERATION')`)).toBe('new');
  expect(events).toEqual(['document-gone', 'document-ready']);
  expect(destroyed).toBe(false);
});
