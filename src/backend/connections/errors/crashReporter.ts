import type { ErrorCause, ProfileLoadErrorRecord } from '../../../shared/protocol/connections';

/** Where failures that nobody expected are reported to. */
export interface CrashReporter {
  /** Gives the id of the report, which is empty when nothing was sent. */
  captureException(exception: unknown, context?: { extra?: Record<string, unknown> }): string;
  /** Ends all reporting until the program starts again. */
  close(): Promise<void>;
}

/** Reports nothing, since the program has no address to report to. */
export const crashReporter: CrashReporter = {
  captureException: () => '',
  close: async () => {},
};

export function profileLoadErrorToException({ code, cause }: ProfileLoadErrorRecord): Error {
  const causes = [cause, ...(cause.chain ?? [])].map(describe).join(' <- ');
  const exception = new Error(`[${code}] ${causes}`);
  exception.name = 'ProfileLoadError';
  if (cause.stack) exception.stack = cause.stack;
  return exception;
}

function describe({ name, code, message }: ErrorCause): string {
  return `${name}${code ? ` (${code})` : ''}: ${message}`;
}
