/*
 * Checks what the page shows and logs of errors: messages, hints and diagnostics without secrets,
 * the recognition of profile and credential errors, and the summary for several regions. The
 * inputs are mostly odd ones, such as null, a bare string or a getter that throws, since the
 * functions accept unknown values.
 */
import { expect, test } from 'vitest';
import {
  formatSafeDiagnostics,
  isCredentialError,
  isProfileLoadErrorRecord,
  safeErrorHint,
  safeErrorMessage,
  summarizeRegionError,
} from './safeErrors';

/**
 * Reading the message throws, so the functions must survive the read itself and not just a wrong
 * type.
 */
const unreadable = {
  get message(): string {
    throw new Error('No');
  },
};

test.each([
  ['', 'Sorvanta could not complete the request.'],
  [null, 'Sorvanta could not complete the request.'],
  [unreadable, 'Sorvanta could not complete the request.'],
  [{ message: 7 }, 'Sorvanta could not complete the request.'],
  ['Login failed: password=hunter2', 'Login failed: password=[redacted]'],
  [new Error('[default]\naws_access_key_id = x'), '[AWS configuration omitted]'],
])('the message of error %# is safe to show', (error, message) => {
  expect(safeErrorMessage(error)).toBe(message);
});

// Version 2 is refused as a profile record, yet its message and hint are still used, because those
// two functions look at single members and not at the kind or version.
test('a record of another version is any object, and a hint is shown without secrets', () => {
  const record = {
    kind: 'SorvantaProfileLoadError',
    version: 2,
    message: 'Ours',
    code: 'X',
    hint: 'Try token: Bearer abc',
  };
  expect([isProfileLoadErrorRecord(record), isProfileLoadErrorRecord({ ...record, version: 1 })]).toEqual([
    false,
    true,
  ]);
  expect(safeErrorMessage(record)).toBe('Ours');
  expect(safeErrorHint(record)).not.toContain('abc');
  expect(safeErrorHint({ hint: '' })).toBeUndefined();
});

// One value brings together a secret name, a secret in a text, a shared object, deep nesting, a
// long list and types that JSON cannot hold.
test('diagnostics hold no secrets, no end and nothing that breaks them', () => {
  const shared = { region: 'eu-west-1' };
  const nested = { a: { b: { c: { d: { e: { f: { g: 1 } } } } } } };
  const error = Object.assign(new Error('token=abc'), { sessionToken: 'abc', shared, again: shared, nested });
  // Parsing the result also proves that the text is valid JSON in spite of the bigint and the
  // function.
  const copy = JSON.parse(
    formatSafeDiagnostics({ error, unreadable, list: Array(80).fill(1), big: 10n, act: () => 'abc', password: 'abc' }),
  );
  expect(copy).toMatchObject({
    error: { name: 'Error', sessionToken: '[redacted]', shared, again: '[circular]' },
    unreadable: { message: '[unreadable]' },
    big: '10',
    act: '[function]',
    password: '[redacted]',
  });
  expect(copy.list).toHaveLength(50);
  // The outer object is depth 0, error 1, nested 2 and a 3, so d is 6 and still copied, while e
  // would be 7.
  expect(copy.error.nested.a.b.c.d).toEqual({ e: '[max depth]' });
  expect([formatSafeDiagnostics(undefined), formatSafeDiagnostics(null)]).toEqual(['No diagnostics', 'null']);
});

// The last two cases set the limits: words on separate lines do not add up to a credential
// failure, and neither does a bare string.
test.each([
  [{ name: 'ExpiredTokenException' }, true],
  [{ code: 'AWS_MFA_REQUIRED' }, true],
  [{ message: 'Please run aws sso login' }, true],
  [{ message: 'The security token included in the request is EXPIRED' }, true],
  [{ code: 'AWS_ACCESS_DENIED', message: 'Not allowed' }, false],
  [{ message: 'credentials are fine\nbut the table expired' }, false],
  ['credentials expired', false],
])('signing in again may help against %j: %s', (error, expected) => {
  expect(isCredentialError(error)).toBe(expected);
});

test('one error of many regions is told once', () => {
  const regions = ['a', 'b', 'c'];
  const disabled = { code: 'AWS_REGION_DISABLED', message: 'Not enabled' };
  expect(summarizeRegionError(disabled, regions, 'dev')).toBe(
    '3 AWS regions are not enabled for dev. Enable them in the AWS account or exclude them in Settings.',
  );
  expect(summarizeRegionError(disabled, ['a'], 'dev')).toBe('Not enabled');
  // The count comes from the list of three regions, while the name to replace comes from the
  // error. The word "region" goes along with the name, so the text does not become "region 3
  // regions".
  const timeout = { region: 'eu-west-3', message: 'Timed out listing tables in region eu-west-3' };
  expect(summarizeRegionError(timeout, regions)).toBe('Timed out listing tables in 3 regions');
});
