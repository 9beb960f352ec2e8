import type { ErrorCause, ProfileLoadErrorRecord } from '../../../shared/protocol/connections';

/** Where failures that nobody expected are reported to. */
export interface CrashReporter {
  /** Gives the id of the report, which is empty when nothing was sent. */
  captureException(exception: unknown, context?: { extra?: Record<string, unknown> }): string;
  startInactiveSpan(span: { op: string; name: string }): CrashReporterSpan;
  /** Ends all reporting until the program starts again. */
  close(): Promise<void>;
}

export interface CrashReporterSpan {
  setAttribute(name: string, value: string | number | boolean): void;
  end(): void;
}

/** Reports nothing, since the program has no address to report to. */
export const crashReporter: CrashReporter = {
  captureException: () => '',
  startInactiveSpan: () => ({ setAttribute: () => {}, end: () => {} }),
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
