import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pollDeviceToken } from './pollDeviceToken';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const registration = { clientId: 'client', clientSecret: 'secret' };

/** Answers with these failures in turn, the last one for ever, and records when it was asked. */
function answering(...codes: string[]) {
  const start = Date.now();
  const seconds: number[] = [];
  const createToken = async () => {
    seconds.push((Date.now() - start) / 1000);
    // The last code is never removed, so a single code repeats for as long as the polling lasts.
    const code = codes.length > 1 ? codes.shift() : codes[0];
    if (code) throw Object.assign(new Error(code), { code });
    return { accessToken: 'token', expiresIn: 60, $metadata: {} };
  };
  return { seconds, oidc: { createToken } };
}

test('asks at the pace that AWS sets, slower whenever it is told to', async () => {
  const { seconds, oidc } = answering('SlowDownException', 'SlowDownException', 'AuthorizationPendingException', '');
  const token = pollDeviceToken(oidc, registration, { deviceCode: 'device' });
  await vi.runAllTimersAsync();
  expect(await token).toMatchObject({ accessToken: 'token', clientId: 'client' });
  // Without an interval the pause is 5 seconds. The two slow-downs raise it to 10 and then 15, and
  // a pending answer leaves it: 5, 5+10, 15+15, 30+15.
  expect(seconds).toEqual([5, 15, 30, 45]);
});

test('gives up after ten minutes, and at once when the user refuses', async () => {
  const waiting = answering('AuthorizationPendingException');
  const refused = answering('AccessDeniedException');
  // Handlers are attached before the clock runs, so neither rejection goes unhandled meanwhile.
  const results = Promise.allSettled([
    pollDeviceToken(waiting.oidc, registration, { interval: 7 }),
    pollDeviceToken(refused.oidc, registration, { interval: 7 }),
  ]);
  await vi.runAllTimersAsync();
  expect(await results).toMatchObject([
    { reason: { code: 'DeviceAuthorizationTimeout' } },
    { reason: { code: 'AccessDeniedException' } },
  ]);
  // 85 pauses of 7 seconds make 595. The next would end at 602, past the limit of 600, so no
  // request follows.
  expect(waiting.seconds.at(-1)).toBe(595);
  expect(refused.seconds).toEqual([7]);
});
