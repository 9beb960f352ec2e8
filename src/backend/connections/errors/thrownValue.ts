import type { ErrorCause } from '../../../shared/protocol/connections';
import { readMember, walkCauses } from '../../../shared/text/causes';
import { isSecretName, redactSecrets } from '../../../shared/text/redaction';

/* Describing what was thrown, whatever it is: every text is free of secrets. */

const MAX_CAUSES = 6;
const MAX_KEYS = 12;
const CAUSE_FIELDS = ['code', 'stack', 'errno', 'syscall', 'hostname'] as const;

export function normalizeThrownValue(value: unknown): ErrorCause {
  if (value === null || value === undefined) return { name: 'UnknownThrownValue', message: `${value} was thrown` };
  if (typeof value === 'string') {
    return { name: 'ThrownString', message: redactSecrets(value) || 'Empty string was thrown' };
  }
  if (!isObject(value)) return { name: `Thrown${typeof value}`, message: redactSecrets(value) };
  const cause: ErrorCause = {
    name: readText(value, 'name') ?? typeName(value) ?? 'ThrownObject',
    message: readText(value, 'message') ?? describeObject(value),
  };
  for (const field of CAUSE_FIELDS) {
    const text = readText(value, field);
    if (text !== undefined) cause[field] = text;
  }
  return cause;
}

/** The thrown value and the causes below it, outermost first. */
export function causeChainOf(value: unknown): ErrorCause[] {
  return [...walkCauses(value, MAX_CAUSES)].map(normalizeThrownValue);
}

/** The first value of that member along the causes; null counts as a value. */
export function findAlongCauseChain(value: unknown, name: string): unknown {
  for (const cause of walkCauses(value, MAX_CAUSES)) {
    const found = readMember(cause, name);
    if (found !== undefined) return found;
  }
  return undefined;
}

/** The text of a member that holds a plain value; nothing when there is none or it is empty. */
export function readText(value: unknown, name: string): string | undefined {
  return toFieldText(readMember(value, name));
}

export function toFieldText(value: unknown): string | undefined {
  const isPlain = ['string', 'number', 'boolean', 'bigint'].includes(typeof value);
  return (isPlain && redactSecrets(value)) || undefined;
}

export function isObject(value: unknown): value is object {
  return (typeof value === 'object' && value !== null) || typeof value === 'function';
}

/** Why something failed, to be put into a sentence for the user. */
export function errorMessageOf(failure: unknown): string {
  const message = isObject(failure) ? (readMember(failure, 'message') ?? failure) : failure;
  return redactSecrets(message) || 'Unknown error';
}

function typeName(value: object): string | undefined {
  const type = readMember(value, 'constructor');
  return readText(type, 'name');
}

function describeObject(value: object): string {
  const code = readText(value, 'code');
  if (code !== undefined) return `Error code ${code}`;
  const keys = ownKeys(value).filter(key => !isSecretName(key));
  if (keys.length === 0) return 'An empty object was thrown';
  return `Unexpected object was thrown (keys: ${redactSecrets(keys.slice(0, MAX_KEYS).join(', '))})`;
}

function ownKeys(value: object): string[] {
  try {
    return Object.keys(value);
  } catch {
    return [];
  }
}

/** Whether a service sent the failure, so that the connection to it was good. */
export function hasStatus(error: unknown): boolean {
  return typeof findAlongCauseChain(error, 'statusCode') === 'number';
}
