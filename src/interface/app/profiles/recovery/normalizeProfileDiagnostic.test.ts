import { expect, test } from 'vitest';
import { normalizeProfileDiagnostic } from './normalizeProfileDiagnostic';

test.each([
  ['git clone https://ana:p@ss@host.test/x', 'git clone https://<redacted>@host.test/x'],
  ['aws_secret_access_key = abc/DEF+123=', 'aws_secret_access_key=<redacted>'],
  ['{"SessionToken": "abc"}', '{"SessionToken=<redacted>"}'],
  ['key AKIAIOSFODNN7EXAMPLE\n', 'key <redacted-access-key> '],
])('a secret in a text never reaches the page: %s', (received, shown) => {
  expect(normalizeProfileDiagnostic({ title: received, command: received, details: [received] })).toMatchObject({
    title: shown,
    command: shown,
    details: [shown],
  });
});

test('whatever is received becomes a complete diagnostic of limited size', () => {
  const normalized = normalizeProfileDiagnostic({
    code: 'no_such_code',
    severity: 'fatal',
    title: 'x'.repeat(500),
    docsUrl: 'https://docs.aws.amazon.com.evil.test/',
    files: ['config', { kind: 'credentials', path: 7, status: 'locked', line: 0, context: 7 }, {}, {}],
    details: ['first', 7, ...Array.from({ length: 150 }, () => 'more')],
    localDynamodb: { port: 70_000, reachable: 'yes' },
    ssoSessionCount: -1,
  });
  expect(normalized).toMatchObject({
    code: 'unexpected_error',
    severity: 'error',
    title: 'x'.repeat(160),
    docsUrl: undefined,
    files: [
      {
        kind: 'credentials',
        path: 'Path not reported',
        source: 'default',
        status: 'unreadable',
        line: undefined,
        context: 'Contents redacted',
      },
      { kind: 'config' },
    ],
    localDynamodb: { port: 8000, reachable: false },
    ssoSessionCount: 0,
  });
  expect(normalized.details).toHaveLength(20);
  expect(normalizeProfileDiagnostic(normalized)).toEqual(normalized);
  expect(normalizeProfileDiagnostic('nonsense')).toMatchObject({
    title: 'Profile setup needs attention',
    details: ['The diagnostic payload was missing or malformed.'],
  });
});
