import type { McpWriteRecord } from '../../../../shared/protocol/agent';
import type { ItemOperationResult, ItemWrite } from '../../../../shared/protocol/tables';
import { keyFingerprint, keyOfItem } from '../../../../shared/values';
import { historyEntriesFromOperation } from '../../history/historyEntriesFromOperation';
import type { NewHistoryEntry } from '../../history/itemHistoryReducer';
import { historyEntryId } from '../../history/otherHalfOf';
import type { ItemHistoryEntry } from '../../types';
import { keyNamesOf } from '../keyNamesOf';
import type { PendingContext } from '../PendingServices';
import { KnownItems } from '../planning/KnownItems';

interface RecordedWrite {
  result: ItemOperationResult;
  /** What the change history holds of it. */
  entries: ItemHistoryEntry[];
}

interface RecordOptions {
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
    const names = keyNames.length > 0 ? keyNames : keyNamesOfWrite(context, result);
    if (result.isDoneByOthers) return { result, entries: [] };
    return { result, entries: entriesOfWrite(result, names, isLate ? Number(result.endDate) : now) };
  });
  const undone = undoneEntries(context, recorded);
  history.dispatch({
    type: 'RECORD',
    entries: recorded.flatMap(({ entries }) => entries),
    undoneBy: new Map(undone.filter(({ isDoneByOthers }) => !isDoneByOthers).map(({ id, undoneBy }) => [id, undoneBy])),
  });
  for (const { isDoneByOthers, ...entry } of undone) {
    if (isDoneByOthers) history.dispatch({ type: 'MARK_UNDONE', ...entry });
  }
  return recorded;
}

/** The entries that writes have taken back. */
function undoneEntries({ history }: PendingContext, recorded: readonly RecordedWrite[]) {
  const [first] = recorded;
  if (!first || recorded.every(({ result }) => !result.undoOf)) return [];
  const known = history.getState().entries[first.result.tablePath] ?? [];
  const items = new KnownItems(known);
  return recorded.flatMap(({ result, entries }) => {
    const { tablePath, id: undoneBy, undoOf, isDoneByOthers } = result;
    const entry = isDoneByOthers && known.find(({ id }) => id === undoOf);
    const ids = entry ? items.undo(entry) : items.add(entries, undoOf);
    return ids.map(id => ({ tablePath, id, undoneBy, isDoneByOthers }));
  });
}

function entriesOfWrite(result: ItemOperationResult, keyNames: readonly string[], at: number): ItemHistoryEntry[] {
  if (keyNames.length === 0) {
    console.warn('Item history: key schema unknown, entry skipped', result.id);
    return [];
  }
  const entries = deriveEntries(() => historyEntriesFromOperation(result, keyNames, result.batchId), 'entry');
  const { id, isUncertain } = result;
  return entries.map((entry, index) => ({
    ...entry,
    at,
    // A page that was loaded anew may hear of the same write twice.
    id: historyEntryId(id, index),
    ...(isUncertain && { isUncertain }),
  }));
}

/** None when nothing in this window has shown the keys of the table. */
function keyNamesOfWrite(context: PendingContext, result: ItemOperationResult): string[] {
  const known = keyNamesOf(context, result);
  if (known.length > 0) return known;
  const undone = context.history.getState().entries[result.tablePath]?.find(({ id }) => id === result.undoOf);
  return undone ? Object.keys(undone.key) : keyNamesIn(result);
}

/** Adds a write that an agent has made, and tells whether the history has it. */
export function recordAgentWrite(context: PendingContext, write: McpWriteRecord): boolean {
  // A page that was loaded anew hears of the same write twice.
  const entries = deriveEntries(() => entriesOfAgentWrite(write), 'MCP entry').map(entry => ({
    ...entry,
    id: write.id,
  }));
  context.history.dispatch({ type: 'RECORD', entries });
  return isRecorded(context, write);
}

export function isRecorded({ history }: PendingContext, { tablePath, id }: McpWriteRecord): boolean {
  return history.getState().entries[tablePath]?.some(entry => entry.id === id) ?? false;
}

/** Whether the history has a write of the item that was answered then or later. */
export function isWrittenSince(
  { history }: PendingContext,
  { tablePath, key, at }: Pick<ItemHistoryEntry, 'tablePath' | 'key' | 'at'>,
): boolean {
  const identity = keyFingerprint(key);
  const entries = history.getState().entries[tablePath] ?? [];
  return entries.some(entry => entry.at >= at && keyFingerprint(entry.key) === identity);
}

const LOST_ANSWER =
  'An MCP client sent this write, but DynamoDB did not answer. Look in the table whether it happened: it cannot be undone from here.';

function entriesOfAgentWrite(write: McpWriteRecord): NewHistoryEntry[] {
  const { tablePath, at, isUnanswered } = write;
  if (write.operationType === 'PARTIQL') {
    const note = isUnanswered
      ? LOST_ANSWER
      : 'PartiQL write executed by an MCP client. The history has no previous item of it, so this change cannot be undone from here.';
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
