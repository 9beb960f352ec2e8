import type { DataRequestError } from '../../shared/protocol/tables';
import { failureKindOf } from '../../shared/text/failureKind';

const MAX_MESSAGE_LENGTH = 2_000;

/** The record of a failed read or table action. */
export function toDataRequestError(failure: unknown): DataRequestError {
  const members = typeof failure === 'object' && failure !== null ? (failure as Record<string, unknown>) : {};
  const text = (name: string) => (typeof members[name] === 'string' ? members[name] : undefined);
  const message = text('message') || (typeof failure === 'string' && failure) || 'Unknown error';
  return {
    kind: failureKindOf(failure),
    name: text('name') ?? 'Error',
    message: message.slice(0, MAX_MESSAGE_LENGTH),
    code: text('code'),
    statusCode: typeof members.statusCode === 'number' ? members.statusCode : undefined,
    requestId: text('requestId'),
    retryable: typeof members.retryable === 'boolean' ? members.retryable : undefined,
  };
}

/** For actions on a table that is not, or no longer, loaded. */
export const TABLE_NOT_LOADED = {
  kind: 'missing',
  code: 'TABLE_NOT_FOUND',
  message: 'The table is no longer available. Reload the profile and retry.',
} as const;

/** What the user reads of such a table where several may be meant. */
export function tableNotAvailable(tablePath: string): string {
  return `Table "${tablePath}" is not available. Reload the profile and try again.`;
}

/** The same for reads and writes of items; the message names the table. */
export function tableNotFoundError(message: string): DataRequestError {
  return { ...TABLE_NOT_LOADED, name: 'TableNotFoundError', message };
}
