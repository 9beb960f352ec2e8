import { readMember } from '../../../../shared/text/causes';

const MEMBERS = ['name', 'code', 'message', 'requestId', 'statusCode', 'stack'] as const;

export type ErrorDescription = { [N in (typeof MEMBERS)[number]]?: unknown };

/** The error itself, which callers may hand over inside a record. */
export function errorOf(data: unknown): unknown {
  return firstSet(readMember(data, 'error'), data);
}

/** What is known about an error of any kind, in the order in which people read it. A record without such facts stays. */
export function describeError(data: unknown): unknown {
  const error = errorOf(data);
  if (typeof error !== 'object' || error === null) {
    const { name, code, statusCode, requestId } = typeof error === 'string' ? factsOf(data) : {};
    return withoutUnset({ message: String(firstSet(error, 'Unknown error')), name, code, statusCode, requestId });
  }
  const { name, code, message, requestId, statusCode, stack } = { ...factsOf(data), ...factsOf(error) };
  if (!firstSet(message, stack, code, statusCode)) return data;
  return withoutUnset({
    name,
    code,
    message: String(firstSet(message, code, name, 'Error')),
    requestId,
    statusCode,
    stack,
  });
}

function factsOf(value: unknown): ErrorDescription {
  return withoutUnset(Object.fromEntries(MEMBERS.map(name => [name, readMember(value, name)])));
}

function withoutUnset(facts: ErrorDescription): ErrorDescription {
  return Object.fromEntries(Object.entries(facts).filter(([, fact]) => isSet(fact)));
}

function firstSet(...values: unknown[]): unknown {
  return values.find(isSet);
}

function isSet(value: unknown): boolean {
  return value !== undefined && value !== null && value !== '';
}
