import { isPlain } from '../../shared/values/tags';
import { addLogHook } from './logger';

/** Names whose values never reach a log, wherever they stand in a record. */
const SECRET_NAMES = new Set([
  'accessKeyId',
  'secretAccessKey',
  'sessionToken',
  'AccessKeyId',
  'SecretAccessKey',
  'SessionToken',
  'aws_access_key_id',
  'aws_secret_access_key',
  'aws_session_token',
  'accessToken',
  'clientSecret',
  'refreshToken',
  'deviceCode',
  'overrideAccessKey',
  'mfaCode',
  'mfa',
  'TokenCode',
  'token',
  'authorization',
]);

export function installLogRedaction(): void {
  addLogHook(values => values.map(value => withoutSecrets(value, new Map())));
}

/** JSON for a log line: without secrets, with big integers as their digits. */
export function toRedactedLogJson(value: unknown, indentation = 2): string {
  return JSON.stringify(
    value,
    (name, member: unknown) => {
      if (SECRET_NAMES.has(name)) return undefined;
      return typeof member === 'bigint' ? member.toString() : member;
    },
    indentation,
  );
}

/** A copy without secrets; `copies` holds what was copied already, so that records may refer to themselves. */
function withoutSecrets(value: unknown, copies: Map<object, unknown>): unknown {
  if (typeof value !== 'object' || value === null) return value;
  const known = copies.get(value);
  if (known) return known;
  if (Array.isArray(value)) {
    const list: unknown[] = [];
    copies.set(value, list);
    for (const element of value) list.push(withoutSecrets(element, copies));
    return list;
  }
  if (!isPlain(value) && !(value instanceof Error)) return value;
  const copy: object = value instanceof Error ? Object.create(Object.getPrototypeOf(value)) : {};
  copies.set(value, copy);
  if (value instanceof Error) copyUnlistedMembers(value, copy, copies);
  for (const [name, member] of Object.entries(value)) {
    if (!SECRET_NAMES.has(name)) define(copy, name, withoutSecrets(member, copies));
  }
  return copy;
}

/** What an error says does not stand among its listed members. */
function copyUnlistedMembers(error: Error, copy: object, copies: Map<object, unknown>): void {
  for (const name of ['message', 'stack', 'cause'] as const) {
    if (error[name] === undefined) continue;
    const value = withoutSecrets(error[name], copies);
    Object.defineProperty(copy, name, { value, configurable: true, writable: true });
  }
}

function define(target: object, name: string, value: unknown): void {
  Object.defineProperty(target, name, { value, enumerable: true, configurable: true, writable: true });
}
