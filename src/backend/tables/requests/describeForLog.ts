import { toDataRequestError } from '../dataRequestError';

/** Texts that tell what a request is about. All others may be what the user keeps in a table. */
const TELLING_NAMES = new Set([
  'tablePath',
  'requestId',
  'id',
  'profile',
  'profileName',
  'region',
  'action',
  'operationType',
  'transactionType',
]);

/** What the log may hold of a request: names and counts, and no value of an item, a filter or a statement. */
export function describeRequest(payload: object, shape: object): string {
  const members = new Map<string, unknown>(Object.entries(payload));
  const described = Object.entries(shape).map(([name, expected]) => {
    const value = members.get(name);
    if (Array.isArray(value)) return [name, value.length];
    const isName = TELLING_NAMES.has(name) || Array.isArray(expected);
    const isTelling = typeof value === 'string' ? isName : ['number', 'boolean'].includes(typeof value);
    return [name, isTelling ? value : undefined];
  });
  return JSON.stringify(Object.fromEntries(described));
}

/** Why a request failed, without the message, which may quote values. A failure without a code has its place. */
export function describeFailure(failure: unknown): string {
  const { name, code, statusCode, requestId } = toDataRequestError(failure);
  if (code !== undefined) return JSON.stringify({ name, code, statusCode, requestId });
  const stack = failure instanceof Error ? failure.stack : undefined;
  const places = stack?.split('\n').filter(line => /^\s+at /.test(line));
  return [name, ...(places ?? [])].join('\n');
}
