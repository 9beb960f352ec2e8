/*
 * Shows how far a running bulk update has come.
 */
import type { BulkUpdateProgress } from '../../../shared/protocol/tableTools';
import { formatCount } from '../../../shared/text/countOf';
import { Spinner } from '../../ui';

export function RunStatus({ progress }: { progress: BulkUpdateProgress }) {
  // While items are being collected only done is shown, as the number found so far; total counts
  // in the updating phase.
  const { phase, done, total } = progress;
  return (
    <span className="flex items-center gap-2 text-bar tabular-nums">
      <Spinner />
      {phase === 'collecting'
        ? `Collecting items... ${formatCount(done)} found`
        : `Updating ${formatCount(done)} of ${formatCount(total)}...`}
    </span>
  );
}
