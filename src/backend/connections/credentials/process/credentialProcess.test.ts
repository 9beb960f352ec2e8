/*
 * Runs real shell commands through `runCredentialProcess` and checks the keys they yield, the
 * wording of failures and that no process outlives the call. Each test gets its own home
 * directory, whose files let the shell pass facts back to the test, such as a process id or the
 * number of runs. The last test goes through `CredentialProcessCredentials` instead, to see
 * expired keys loaded anew.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { createHome, type Home } from '../../../../../test/support/home';
import { CredentialProcessCredentials } from './CredentialProcessCredentials';
import { runCredentialProcess } from './runCredentialProcess';

let home: Home;

beforeEach(async () => {
  home = await createHome();
});

afterEach(() => home.dispose());

function run(credentialProcess: string | undefined, options = {}) {
  return runCredentialProcess({ name: 'dev', credentialProcess }, options);
}

test.each([
  [
    'keys',
    '{"Version":1,"AccessKeyId":"AKIA","SecretAccessKey":"s","SessionToken":"t","Expiration":"2030-01-01T00:00:00Z"}',
  ],
  [
    'lower-case names and seconds',
    '{"accessKeyId":"AKIA","secretAccessKey":"s","sessionToken":"t","expiration":1893456000}',
  ],
])('takes %s', async (_case, output) => {
  // The line sent to stderr must not reach the parser, as it would break the JSON. Both rows give
  // the same date: 1893456000 seconds is 2030-01-01T00:00:00Z.
  expect(await run(`echo '${output}'; echo 'not shown' >&2`)).toEqual({
    accessKeyId: 'AKIA',
    secretAccessKey: 's',
    sessionToken: 't',
    expiration: new Date('2030-01-01T00:00:00Z'),
  });
});

const invalid = 'credential_process returned invalid credentials for profile dev: ';
const failed = 'credential_process failed for profile dev. Run the configured command in a terminal to diagnose it.';

// The messages are compared whole, so a printed HUSH that slipped into one would fail its row.
// `yes` never ends by itself; it is stopped once its output passes the length limit of
// `runCommand`.
test.each([
  ['no command', undefined, 'Profile dev has no credential_process command.'],
  ['no output', 'true', `${invalid}Credential process returned no credentials`],
  ['half a key', `echo '{"AccessKeyId":"HUSH"}'`, `${invalid}credential_process returned no access key or secret key`],
  ['no record', 'echo null', `${invalid}credential_process returned no access key or secret key`],
  ['broken JSON', `echo '{"SecretAccessKey":HUSH}'`, `${invalid}the output is not valid JSON`],
  ['a failure', `echo '{"AccessKeyId":"HUSH","SecretAccessKey":"HUSH"}'; exit 1`, failed],
  ['an unknown command', 'no-such-command-here', failed],
  ['endless output', 'yes HUSH', failed],
])('explains %s without showing what was printed', async (_case, command, message) => {
  await expect(run(command)).rejects.toMatchObject({ code: 'AUTHENTICATION_FAILED', message });
});

describe('nothing that the command started stays alive', () => {
  /** Leaves one process in the background, then does the rest. */
  function withCompanion(rest: string): string {
    // `$!` is the id of the `sleep` just put in the background. It is written before the rest
    // runs, so it can be read even when the rest hangs.
    return `sleep 600 & echo $! > ${home.path('companion')}; ${rest}`;
  }

  async function expectCompanionToEnd(): Promise<void> {
    const id = readFileSync(home.path('companion'), 'utf8').trim();
    await expect.poll(() => isAlive(id)).toBe(false);
  }

  test('when it ended', async () => {
    const keys = `echo '{"AccessKeyId":"AKIA","SecretAccessKey":"s"}'`;
    expect(await run(withCompanion(keys))).toMatchObject({ accessKeyId: 'AKIA' });
    await expectCompanionToEnd();
  });

  test('when it hangs', async () => {
    // The shell ignores TERM here, so a polite request to end would leave it and its companion
    // running.
    await expect(run(withCompanion(`trap '' TERM; sleep 600`), { timeoutMs: 1000 })).rejects.toThrow(failed);
    await expectCompanionToEnd();
  });

  test('when it is cancelled', async () => {
    const cancellation = new AbortController();
    const running = run(withCompanion('sleep 600'), { signal: cancellation.signal });
    const reason = new Error('The window closed.');
    // The expectation is attached before the abort, so the rejection never goes unhandled.
    const ended = expect(running).rejects.toBe(reason);
    // Aborting before this file exists could end the shell before it has started its companion,
    // and the test would prove nothing.
    await expect.poll(() => existsSync(home.path('companion'))).toBe(true);
    cancellation.abort(reason);
    await ended;
    await expectCompanionToEnd();
    // With a signal that has already fired, the command is not even started, so `late` is never
    // created.
    await expect(run(`touch ${home.path('late')}`, { signal: cancellation.signal })).rejects.toBe(reason);
    expect(existsSync(home.path('late'))).toBe(false);
  });
});

function isAlive(id: string): boolean {
  try {
    // A zombie has ended and only waits to be collected, so it counts as dead. For an unknown id
    // `ps` exits with an error, which leads to the catch.
    return !/^Z/.test(execFileSync('ps', ['-o', 'stat=', '-p', id], { encoding: 'utf8' }).trim());
  } catch {
    return false;
  }
}

test('keys that expire are asked for again', async () => {
  const counter = home.path('runs');
  // Each run adds a line to the counter and puts the line count into the key id: AKIA1, then
  // AKIA2. The expiration lies in the past, so the second `get` has to run the command again.
  const credentialProcess = `echo run >> ${counter}; echo '{"AccessKeyId":"AKIA'$(wc -l < ${counter})'","SecretAccessKey":"s","Expiration":"2020-01-01T00:00:00Z"}'`;
  const credentials = new CredentialProcessCredentials({ name: 'dev', regions: [], credentialProcess });
  expect(await credentials.get()).toMatchObject({ accessKeyId: 'AKIA1' });
  expect(await credentials.get()).toMatchObject({ accessKeyId: 'AKIA2' });
});
