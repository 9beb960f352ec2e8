/*
 * Turns a profile's command into keys: `runCommand` supplies the printed text,
 * `parseCredentialProcessOutput` reads it, and failures of either become a `ProfileReloadError`
 * that names the profile. A fired signal takes precedence over both, and its reason is thrown
 * unwrapped.
 */
import { errorMessageOf } from '../../errors/thrownValue';
import type { AwsKeys } from '../../ManagedCredentials';
import type { AwsProfile } from '../../types';
import { ProfileReloadError } from '../ProfileReloadError';
import { parseCredentialProcessOutput } from './parseCredentialProcessOutput';
import { runCommand } from './runCommand';

export interface CredentialProcessOptions {
  /** Stops the process; the call then fails with the signal's reason. */
  signal?: AbortSignal | undefined;
  /** Two minutes by default. */
  timeoutMs?: number;
}

/** Runs the command of the profile's `credential_process` once. */
export async function runCredentialProcess(
  { name, credentialProcess }: Pick<AwsProfile, 'name' | 'credentialProcess'>,
  { signal, timeoutMs = 120_000 }: CredentialProcessOptions = {},
): Promise<AwsKeys> {
  if (!credentialProcess) throw failure(`Profile ${name} has no credential_process command.`);
  // The command's own error is dropped for a fixed sentence. After an abort it is merely a
  // consequence, so the signal is asked first.
  const output = await runCommand(credentialProcess, { signal, timeoutMs }).catch(() => {
    signal?.throwIfAborted();
    throw failure(
      `credential_process failed for profile ${name}. Run the configured command in a terminal to diagnose it.`,
    );
  });
  // The signal may fire when the output is already complete; the keys are then discarded.
  signal?.throwIfAborted();
  try {
    return parseCredentialProcessOutput(output);
  } catch (error) {
    // The parser's message may be appended because it never quotes the output.
    throw failure(`credential_process returned invalid credentials for profile ${name}: ${errorMessageOf(error)}`);
  }
}

function failure(message: string): ProfileReloadError {
  return new ProfileReloadError('AUTHENTICATION_FAILED', message);
}
