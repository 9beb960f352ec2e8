import { expect, test } from 'vitest';
import { isSecretName, redactSecrets } from './redaction';

const KEY_ID = 'AKIAIOSFODNN7EXAMPLE';
const SECRET = 'wJalrXUtnFEMI/K7MDENG+bPxRfiCYEXAMPLEKEY';
const JWT = `eyJhbGciOiJIUzI1NiJ9.eyJzdWIiOiIxIn0.c2lnbmF0dXJl-_`;

test.each([
  ['a private key', `key -----BEGIN RSA PRIVATE KEY-----\n${SECRET}\n-----END RSA PRIVATE KEY----- end`],
  ['an access key id', `The key ${KEY_ID} is disabled`],
  ['a temporary access key id', 'The key ASIAIOSFODNN7EXAMPLE is disabled'],
  ['a bearer token', `authorization: Bearer ${SECRET}`],
  ['a basic password', 'Proxy-Authorization: Basic U0VDUkVUOlNFQ1JFVA=='],
  ['a query parameter', `GET https://portal/x?a=1&access_token=${SECRET}&b=2`],
  ['an assignment', `aws_secret_access_key = ${SECRET}`],
  ['an assignment with a colon', `session_token: ${SECRET}`],
  ['a header of a signed request', `host:sts.amazonaws.com x-amz-security-token:${SECRET}`],
  ['a quoted assignment', `aws_secret_access_key="${SECRET}" region=eu-west-1`],
  ['an inspected record', `{ secretAccessKey: '${SECRET}', region: 'eu-west-1' }`],
  ['a JSON field', `{"AccessKeyId":"${KEY_ID}","SecretAccessKey":"a \\" ${SECRET}","Version":1}`],
  ['a web token', `token ${JWT} expired`],
  ['a password in an address', 'proxy http://someone:p@ss-SECRET@proxy.local:8080/path failed'],
])('%s is cut out', (_kind, text) => {
  const shown = redactSecrets(text);
  expect(shown).toContain('redacted]');
  for (const secret of [SECRET, KEY_ID, 'ASIAIOSFODNN7EXAMPLE', JWT, 'U0VDUkVUOlNFQ1JFVA', 'SECRET@', 'someone']) {
    expect(shown).not.toContain(secret);
  }
});

test('what surrounds a secret stays readable', () => {
  expect(redactSecrets(`aws_access_key_id = ${KEY_ID}, region = eu-west-1`)).toBe(
    'aws_access_key_id = [redacted], region = eu-west-1',
  );
  expect(redactSecrets('{"password":"x","port":1}')).toBe('{"password":"[redacted]","port":1}');
  expect(redactSecrets('http://me:secret@proxy:80/a')).toBe('http://[credentials redacted]@proxy:80/a');
  const plain = 'Access denied on table ssl-orders: not authorized to perform dynamodb:Scan (sso token expired)';
  expect(redactSecrets(plain)).toBe(plain);
});

test('a whole AWS file disappears, a bracket in a sentence does not make one', () => {
  expect(redactSecrets(`\n [profile work]\r\n  some_key = value`)).toBe('[AWS configuration omitted]');
  expect(redactSecrets(`Error in [default]\naws_session_token = ${SECRET}`)).toBe(
    'Error in [default]\naws_session_token = [redacted]',
  );
});

test('a secret that straddles the cut is never half shown', () => {
  const shown = redactSecrets(`${'x'.repeat(3990)} ${KEY_ID} ${'y'.repeat(1000)}`);
  expect(shown).toHaveLength(4000);
  expect(shown).not.toContain('AKIA');
});

test('any value has a text', () => {
  const hostile = {
    toString: () => {
      throw new Error('no');
    },
  };
  expect([null, undefined, 5, Symbol('a'), hostile].map(value => redactSecrets(value))).toEqual([
    '',
    '',
    '5',
    'Symbol(a)',
    'Unreadable thrown value',
  ]);
});

test('names of secrets are recognised in any spelling', () => {
  const names = ['accessKey', 'access_key', 'session-token', 'responseBody', 'dbPassword', 'passwd', 'stdout'];
  expect(names.filter(name => !isSecretName(name))).toEqual([]);
  expect(['name', 'message', 'keyboard', 'tokens', 'body'].filter(isSecretName)).toEqual([]);
});
