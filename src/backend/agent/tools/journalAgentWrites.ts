/*
 * Stores agent writes as one journal operation: begin, a note for each write, then end. PartiQL
 * statements and unanswered writes are left out, and nothing is begun when no write remains.
 */
import type { McpItemWrite, McpWriteRecord } from '../../../shared/protocol/agent';
import type { ItemOperationResult } from '../../../shared/protocol/tables';
import { journal } from '../../tables/items/itemOperationHandlers';

/** Notes writes to items that were made together, for a page that is gone before it has stored them. */
export function journalAgentWrites(writes: readonly McpWriteRecord[]): void {
  const known = writes.filter(isKnownChange);
  const [first] = known;
  if (!first) return;
  // The first write's path and key names stand for all, so the writes of one call must belong to
  // the same table.
  const { tablePath, keyNames } = first;
  const save = journal.begin({ tablePath, keyNames, total: known.length, isUndo: false });
  for (const { id, at, operationType, params, result, batchId } of known) {
    const time = at.toFixed(2);
    const facts = {
      id,
      tablePath,
      result,
      batchId,
      source: 'mcp',
      isLoading: false,
      startDate: time,
      endDate: time,
    } as const;
    save.note({ ...facts, operationType, params } as ItemOperationResult);
  }
  save.end();
}

function isKnownChange(write: McpWriteRecord): write is McpWriteRecord & McpItemWrite {
  return write.operationType !== 'PARTIQL' && !write.isUnanswered;
}
