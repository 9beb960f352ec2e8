/*
 * Runs `get` against a scripted source of keys to show when it renews them and when it keeps what
 * it has.
 */
import { expect, test } from 'vitest';
import { type AwsKeys, ManagedCredentials } from './ManagedCredentials';

class SessionCredentials extends ManagedCredentials {
  answers: (number | Error)[] = [];
  protected async load(): Promise<AwsKeys> {
    const seconds = this.answers.shift();
    if (typeof seconds !== 'number') throw seconds;
    return {
      accessKeyId: `valid for ${seconds}`,
      secretAccessKey: 's',
      expiration: new Date(Date.now() + seconds * 1000),
    };
  }
}

test('keys are renewed before they run out, and a failed renewal is tried again', async () => {
  const session = new SessionCredentials();
  // Keys for 5 seconds lie within the 15-second margin, so the second `get` loads again and meets
  // the error. The third loads keys for 3600 seconds, which the fourth reuses.
  session.answers = [5, new Error('no network'), 3600];
  expect(await session.get()).toMatchObject({ accessKeyId: 'valid for 5' });
  await expect(session.get()).rejects.toThrow('no network');
  expect(await session.get()).toMatchObject({ accessKeyId: 'valid for 3600' });
  expect(await session.get()).toMatchObject({ accessKeyId: 'valid for 3600' });
});
