import type { BulkUpdateProgress } from '../../../shared/protocol/tableTools';
import { Spinner } from '../../ui';

export function RunStatus({ progress }: { progress: BulkUpdateProgress }) {
  const { phase, done, total } = progress;
  return (
    <span className="flex items-center gap-2 text-bar tabular-nums">
      <Spinner />
      {phase === 'collecting' ? `Collecting items... ${done} found` : `Updating ${done} of ${total}...`}
    </span>
  );
}
