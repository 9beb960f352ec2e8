import type { McpWriteRecord } from '../../../../shared/protocol/agent';
import type { ItemOperationResult, ItemWrite } from '../../../../shared/protocol/tables';
import { keyFingerprint, keyOfItem } from '../../../../shared/values';
import { findDataTab, keyAttributeNames } from '../../../state/tabs';
import { historyEntriesFromOperation } from '../../history/historyEntriesFromOperation';
import type { NewHistoryEntry } from '../../history/itemHistoryReducer';
import { historyEntryId, inOrder, otherHalfOf } from '../../history/otherHalfOf';
import type { ItemHistoryEntry } from '../../types';
import type { PendingContext } from '../PendingServices';
import { ItemKeys } from '../planning/ItemKeys';

export interface RecordedWrite {
  result: ItemOperationResult;
  /** What the change history holds of it. */
  entries: ItemHistoryEntry[];
}

export interface RecordOptions {
  /** Of the table; found out when they are missing. */
  keyNames?: readonly string[];
  /** Whether the writes were answered some time ago. */
  isLate?: boolean;
}

/** Adds saved writes of one table to the change history, all in one step. */
export function recordWrites(
  context: PendingContext,
  results: readonly ItemOperationResult[],
  { keyNames = [], isLate = false }: RecordOptions = {},
): RecordedWrite[] {
  const { history, keyMoves } = context;
  const now = Date.now();
  for (const { tablePath, keyChange } of results) {
    if (keyChange) keyMoves.push({ tablePath, from: keyChange.oldKey, to: keyChange.newKey, at: now });
  }
  const recorded = results.map(result => {
    const names = keyNames.length > 0 ? keyNames : keyNamesOf(context, result);
    if (result.isDoneByOthers) return { result, entries: [] };
    return { result, entries: entriesOfWrite(result, names, isLate ? Number(result.endDate) : now) };
  });
  const undoneBy = new Map(
    recorded.flatMap(({ result, entries }) =>
      entries.length > 0 ? undoneIds(history, result).map(id => [id, result.id] as const) : [],
    ),
  );
  history.dispatch({ type: 'RECORD', entries: recorded.flatMap(({ entries }) => entries), undoneBy });
  for (const result of results.filter(({ isDoneByOthers }) => isDoneByOthers)) {
    const { tablePath, id: undoneBy } = result;
    for (const id of undoneIds(history, result)) history.dispatch({ type: 'MARK_UNDONE', tablePath, id, undoneBy });
  }
  return recorded;
}

/** Of the entries that a write has taken back. */
function undoneIds({ getState }: PendingContext['history'], undo: ItemOperationResult): string[] {
  const { tablePath, undoOf, operationType } = undo;
  if (!undoOf) return [];
  const entries = getState().entries[tablePath] ?? [];
  const entry = entries.find(({ id }) => id === undoOf);
  const other = entry && otherHalfOf(entry, getState());
  if (!other) return [undoOf];
  // An item that got another key comes back as a whole when it was deleted since: so that is taken back as well.
  const deletion = operationType === 'PUT' && deletionSince(inOrder(entry, other)[0], entries);
  return [undoOf, other.id, ...(deletion ? [deletion.id] : [])];
}

function deletionSince(change: ItemHistoryEntry, entries: readonly ItemHistoryEntry[]): ItemHistoryEntry | undefined {
  const identity = keyFingerprint(new ItemKeys(entries).latestKeyOf(change));
  const later = entries.slice(0, entries.indexOf(change));
  return later.find(
    ({ operationType, undoneBy, key }) => operationType === 'DELETE' && !undoneBy && keyFingerprint(key) === identity,
  );
}

function entriesOfWrite(result: ItemOperationResult, keyNames: readonly string[], at: number): ItemHistoryEntry[] {
  if (keyNames.length === 0) {
    console.warn('Item history: key schema unknown, entry skipped', result.id);
    return [];
  }
  const entries = deriveEntries(() => historyEntriesFromOperation(result, keyNames, result.batchId), 'entry');
  // A page that was loaded anew may hear of the same write twice.
  return entries.map((entry, index) => ({ ...entry, at, id: historyEntryId(result.id, index) }));
}

/** None when nothing in this window has shown the keys of the table. */
function keyNamesOf({ tabs, history, keySchemas }: PendingContext, result: ItemOperationResult): string[] {
  const { tablePath, undoOf } = result;
  const schema = findDataTab(tabs.getState(), result)?.schema;
  if (schema) return keyAttributeNames(schema);
  const undone = undoOf && history.getState().entries[tablePath]?.find(({ id }) => id === undoOf);
  if (undone) return Object.keys(undone.key);
  return keySchemas.get(tablePath)?.map(({ AttributeName }) => AttributeName) ?? keyNamesIn(result);
}

/** Adds a write that an agent has made, and tells whether there was anything to add. */
export function recordAgentWrite({ history }: PendingContext, write: McpWriteRecord): boolean {
  // A page that was loaded anew hears of the same write twice.
  const entries = deriveEntries(() => entriesOfAgentWrite(write), 'MCP entry').map(entry => ({
    ...entry,
    id: write.id,
  }));
  history.dispatch({ type: 'RECORD', entries });
  return entries.length > 0;
}

const LOST_ANSWER =
  'An MCP client sent this write, but DynamoDB did not answer: it may or may not have happened, and cannot be undone from here.';

function entriesOfAgentWrite(write: McpWriteRecord): NewHistoryEntry[] {
  const { tablePath, at, isUnanswered } = write;
  if (write.operationType === 'PARTIQL') {
    const note = isUnanswered
      ? LOST_ANSWER
      : 'PartiQL write executed by an MCP client. PartiQL does not return the previous item, so this change cannot be undone from here.';
    const { statement, operationType } = write;
    return [{ tablePath, operationType, key: {}, source: 'mcp', statement, note, at }];
  }
  const keyNames = write.keyNames.length > 0 ? write.keyNames : keyNamesIn(write);
  if (keyNames.length === 0) {
    console.warn('Item history: MCP write without key names skipped', write.id);
    return [];
  }
  if (isUnanswered) {
    const { operationType, params, batchId } = write;
    const key = keyOfItem('Key' in params ? params.Key : params.Item, keyNames);
    return [{ tablePath, operationType, key, source: 'mcp', note: LOST_ANSWER, at, ...(batchId && { batchId }) }];
  }
  const entries = historyEntriesFromOperation({ ...write, source: 'mcp' }, keyNames, write.batchId);
  return entries.map(entry => ({ ...entry, at }));
}

/** A request with a key names the key attributes; one with a whole item does not. */
function keyNamesIn({ params }: ItemWrite): string[] {
  return 'Key' in params ? Object.keys(params.Key) : [];
}

/** A write that cannot be understood must not stop what follows it. */
function deriveEntries(derive: () => NewHistoryEntry[], name: string): NewHistoryEntry[] {
  try {
    return derive();
  } catch (error) {
    console.warn(`Item history: could not derive the ${name}`, error);
    return [];
  }
}
