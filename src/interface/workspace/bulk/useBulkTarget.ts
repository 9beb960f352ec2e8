import { useMemo } from 'react';
import type { BulkUpdateSource } from '../../../shared/protocol/tableTools';
import { countOf } from '../../../shared/text/countOf';
import type { Item } from '../../../shared/values';
import { ItemOperationsContext } from '../../state/operations';
import { keyAttributeNames, type TabRecord } from '../../state/tabs';
import { useStoreSelector } from '../../utils/createReducerContext';
import { rowSourceOf } from '../rowSource';
import { describeMatchingSource } from './matchingSource';
import { bulkItemKey } from './previewBulkEdit';

/** The items that a bulk edit is about: chosen rows, or everything that the request of the shown rows finds. */
export type BulkScope = 'selected' | 'matching';

export interface BulkTarget {
  /** As the request names the items; absent when there is a problem with them. */
  items?: { keys: Item[] } | { source: BulkUpdateSource } | undefined;
  /** Continues "is sent to". */
  description: string;
  /** What all of its items match; empty or absent when that is nothing, or the items were chosen. */
  filter?: string | undefined;
  problems: string[];
}

const PENDING_PROBLEM = 'Save or discard the pending changes of this table first; a bulk edit refreshes the rows.';
const RUNNING_PROBLEM = 'Changes of this table are being saved or undone. The bulk edit can begin when that is done.';

export function useBulkTarget(tab: TabRecord, scope: BulkScope, rows: readonly Item[]): BulkTarget {
  const { tablePath } = tab;
  const pendingProblem = useStoreSelector(ItemOperationsContext, ({ enqueued }) => {
    const writes = enqueued.filter(write => write.tablePath === tablePath);
    if (writes.length === 0) return undefined;
    return writes.every(({ isLoading }) => isLoading) ? RUNNING_PROBLEM : PENDING_PROBLEM;
  });
  const target = useMemo(
    () => (scope === 'selected' ? selectedTarget(tab, rows) : matchingTarget(tab)),
    [tab, scope, rows],
  );
  return pendingProblem ? { ...target, problems: [...target.problems, pendingProblem] } : target;
}

function selectedTarget(tab: TabRecord, rows: readonly Item[]): BulkTarget {
  const { reason } = rowSourceOf(tab);
  const keyNames = keyAttributeNames(tab.schema);
  const keys: Item[] = [];
  const problems = reason ? [reason] : [];
  for (const [index, row] of rows.entries()) {
    try {
      keys.push(bulkItemKey(row, keyNames));
    } catch (error) {
      // The reason says it of all rows.
      if (!reason) problems.push(`Row ${index + 1}: ${(error as Error).message}`);
    }
  }
  return {
    items: keys.length > 0 ? { keys } : undefined,
    description: countOf(keys.length, 'selected item'),
    problems,
  };
}

function matchingTarget(tab: TabRecord): BulkTarget {
  const { source, description, filter, problem = rowSourceOf(tab).reason } = describeMatchingSource(tab);
  return { items: source && { source }, description, filter, problems: problem ? [problem] : [] };
}
