/*
 * Words a throughput quota for use within a sentence, digits grouped by locale.
 */
import type { ThroughputQuota } from '../../protocol/tableSettings';

export function quotaText(quota: ThroughputQuota, direction: 'read' | 'write'): string {
  return `the current ${direction} throughput quota (${quota[direction].toLocaleString()})`;
}
