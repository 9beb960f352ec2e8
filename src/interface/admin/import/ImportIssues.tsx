/*
 * Lists the failed rows in a warning with a limited height, and nothing at all when the list is
 * empty.
 */
import type { ImportFailure } from '../../../shared/protocol/transfer';
import { Callout } from '../../ui';

/**
 * A failure without a row number shows its message alone, which then also identifies it in the
 * list. An empty key is not printed.
 */
export interface ImportIssuesProps {
  failures: readonly ImportFailure[];
  /**
   * Failures beyond the listed ones, given as a number in a last line.
   */
  omittedFailureCount: number;
}

/** Names the rows that are not, or cannot be, imported. */
export function ImportIssues({ failures, omittedFailureCount }: ImportIssuesProps) {
  if (failures.length === 0) return null;
  return (
    <Callout tone="warning" icon title="Row issues">
      <ul className="max-h-40 overflow-y-auto tabular-nums">
        {failures.map(({ row, message, key }) => (
          <li key={row ?? message}>
            {row !== undefined && `Row ${row.toLocaleString()}: `}
            {message}
            {key && Object.keys(key).length > 0 && ` Key: ${JSON.stringify(key)}`}
          </li>
        ))}
        {omittedFailureCount > 0 && <li>And {omittedFailureCount.toLocaleString()} more; see the import log.</li>}
      </ul>
    </Callout>
  );
}
