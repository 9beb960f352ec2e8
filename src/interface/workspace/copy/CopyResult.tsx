import type { CopyItemsResult } from '../../../shared/protocol/tableTools';
import { type LosslessValue, numberText } from '../../../shared/values';
import { OutcomeSection } from '../bulk/OutcomeSection';
import { untriedCount } from '../bulk/untriedCount';

export function CopyResult({ result, total }: { result: CopyItemsResult; total: number }) {
  const { copied, skipped, failed, durationMs, error } = result;
  const counts = [
    `${copied} copied`,
    `${skipped} skipped`,
    `${failed.length} failed`,
    ...untriedCount(total - copied - skipped - failed.length, error),
    `${durationMs} ms`,
  ];
  return (
    <OutcomeSection
      error={error?.message}
      counts={counts}
      failures={failed.slice(0, 5).map(failureLine)}
      failureCount={failed.length}
    />
  );
}

function failureLine({ index, key, error }: CopyItemsResult['failed'][number]): string {
  const parts = Object.entries(key).map(([name, value]) => `${name}=${keyValueText(value)}`);
  return `Row ${index + 1}${parts.length > 0 ? ` (${parts.join(', ')})` : ''}: ${error.message}`;
}

function keyValueText(value: LosslessValue): string {
  if (value === null) return '∅';
  return typeof value === 'string' ? value : (numberText(value) ?? JSON.stringify(value));
}
