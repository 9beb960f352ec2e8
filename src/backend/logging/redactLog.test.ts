/*
 * Checks redaction along both of its paths: the hook that cleans values before the logger formats
 * them, and the JSON made for a single log line. The first test writes a real file in a temporary
 * directory and reads it back.
 */
import { mkdtemp, readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { logger, openProgramLog } from './logger';
import { installLogRedaction, toRedactedLogJson } from './redactLog';

test('the log file holds no secret, at any depth, and errors keep message and stack', async () => {
  const directory = await mkdtemp(join(tmpdir(), 'sorvanta-log-'));
  openProgramLog({ directory, fileName: 'main.log' });
  installLogRedaction();
  const circular: Record<string, unknown> = { name: 'work', credentials: [{ sessionToken: 'SECRET-1' }] };
  // A record that contains itself would send a plain recursive copy into endless recursion.
  circular.self = circular;
  const cause = { token: 'SECRET-3', region: 'eu-west-1' };
  const failure = Object.assign(new Error('no access', { cause }), {
    authorization: 'SECRET-2',
    code: 'AccessDenied',
  });

  logger.info('Loaded', circular);
  logger.error('Failed', failure);

  // The log is written asynchronously, so the file is read again until all expectations hold.
  await vi.waitFor(async () => {
    const text = await readFile(join(directory, 'main.log'), 'utf8');
    expect(text).toContain("name: 'work'");
    expect(text).toContain('Error: no access');
    expect(text).toContain('redactLog.test');
    expect(text).toContain("code: 'AccessDenied'");
    expect(text).toContain("region: 'eu-west-1'");
    expect(text).not.toContain('SECRET');
  }, 10_000);
});

test('the JSON of a sent event has neither secrets nor lost numbers', () => {
  const sent = [{ aws_secret_access_key: 'x', mfa: '123456', size: 2n ** 60n, list: ['token'] }];
  // Secrets go by member name, so "token" survives as a list element. `JSON.stringify` throws on a
  // bigint, hence 2n ** 60n appears as a string of digits.
  expect(toRedactedLogJson(sent, 0)).toBe('[{"size":"1152921504606846976","list":["token"]}]');
});
