import { membersOf, textOf, timeOf } from '../../foreignData';
import type { AwsKeys } from '../../ManagedCredentials';

/** Reads what a credential process printed. Its errors never quote it. */
export function parseCredentialProcessOutput(text: string): AwsKeys {
  if (!text.trim()) throw new Error('Credential process returned no credentials');
  const output = membersOf(parseJson(text.trim()));
  const accessKeyId = textOf(output.AccessKeyId) ?? textOf(output.accessKeyId);
  const secretAccessKey = textOf(output.SecretAccessKey) ?? textOf(output.secretAccessKey);
  if (!accessKeyId || !secretAccessKey) throw new Error('credential_process returned no access key or secret key');
  const expiration = new Date(timeOf(output.Expiration ?? output.expiration));
  return {
    accessKeyId,
    secretAccessKey,
    sessionToken: textOf(output.SessionToken) ?? textOf(output.sessionToken),
    expiration: Number.isNaN(expiration.getTime()) ? undefined : expiration,
  };
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    // The parser's own message quotes the text, and with it the keys.
    throw new Error('the output is not valid JSON');
  }
}
