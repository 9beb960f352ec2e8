import pLimit from 'p-limit';
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import { checkPayload } from '../../../shared/protocol/payloadShape';
import type { ItemOperation, ItemOperationResult, TableWork, UndoRunNote } from '../../../shared/protocol/tables';
import { isRecord } from '../../../shared/values/isRecord';
import { logger } from '../../logging/logger';
import type { TableFinder } from '../requests/serveTable';
import { AnswerStream } from './AnswerStream';
import { identifyWrittenItems } from './identifyWrittenItems';
import { OrderedTasks } from './OrderedTasks';
import { RunningSaves } from './RunningSaves';
import { serveItemOperation } from './serveItemOperation';
import { notSent, WriteGate } from './WriteGate';
import { type NotedSave, WriteJournal } from './WriteJournal';

interface Save {
  operations: readonly ItemOperation[];
  /** Begins a write when its turn has come. */
  limit?: <Result>(write: () => Promise<Result>) => Promise<Result>;
  execute(operation: ItemOperation): Promise<ItemOperationResult>;
  send(results: ItemOperationResult[]): void;
}

/** Of one item, whichever messages its writes came in. */
const writes = new OrderedTasks();
const limitWrites = pLimit(8);
export const runningSaves = new RunningSaves();
export const journal = new WriteJournal();

/** Completes the saves under way, within 17 seconds. The program must not end before. */
export const finishWrites = () => runningSaves.finish();

/** Carries out one change. */
export function handleItemOperationRequest(send: SendFunction, store: TableFinder): Listener<'ITEM_OPERATION_REQUEST'> {
  const executeItemOperation = serveItemOperation(store);
  return (event, operation) =>
    carryOut(store, {
      operations: [operation],
      execute: change => executeItemOperation(event, change),
      send: results => {
        for (const result of results) send('ITEM_OPERATION_RESULT', result);
      },
    });
}

/** Carries out many changes at a time, but those of one item one after another. The answers come as they are there. */
export function handleItemOperationRequests(
  send: SendFunction,
  store: TableFinder,
): Listener<'ITEM_OPERATION_REQUESTS'> {
  const executeItemOperation = serveItemOperation(store);
  return async (event, operations) => {
    if (!Array.isArray(operations)) {
      logger.error('ITEM_OPERATION_REQUESTS failed: its payload is no list');
      return;
    }
    const gate = new WriteGate();
    await carryOut(store, {
      operations,
      limit: write =>
        limitWrites(async () => {
          // A browser that is behind would have to refuse answers.
          await send.hasRoom?.();
          return write();
        }),
      execute: async change => {
        if (gate.reason) return notSent(change, gate.reason, gate.kind);
        const result = await executeItemOperation(event, change);
        gate.note(result);
        return result;
      },
      send: results => send('ITEM_OPERATION_RESULTS', results),
    });
  };
}

/** Remembers an undo of many changes, which the page sends one after another. */
export function handleUndoRun(store: TableFinder): Listener<'UNDO_RUN'> {
  return (_event, received) => {
    const shape = { id: 'text', tablePath: 'text', total: 'number', isRedo: 'boolean?', isOver: 'boolean?' } as const;
    const { payload, wrong } = checkPayload<UndoRunNote>(received, shape);
    if (wrong.length > 0) {
      logger.error('UNDO_RUN failed: its payload is not valid', wrong);
      return;
    }
    runningSaves.noteRunOfPage(payload);
    journal.noteUndo(payload, keyNamesOf(store, payload.tablePath));
  };
}

/** Remembers long work of the page for the case that it is cut off. */
export const handleTableWork: Listener<'TABLE_WORK'> = (_event, received) => {
  const shape = { id: 'text', kind: 'text', tablePath: 'text', isOver: 'boolean?' } as const;
  const { payload, wrong } = checkPayload<TableWork>(received, shape);
  if (wrong.length > 0) {
    logger.error('TABLE_WORK failed: its payload is not valid', wrong);
    return;
  }
  // All other work has requests of its own, which know when they run.
  if (payload.kind === 'script') runningSaves.noteRunOfPage(payload);
  journal.noteWork(payload);
};

async function carryOut(
  store: TableFinder,
  { operations, limit = write => write(), execute, send }: Save,
): Promise<void> {
  await runningSaves.run(async () => {
    const items = await identifyWrittenItems(store, operations);
    const answers = new AnswerStream(
      operations.map(operation => operation?.id),
      send,
    );
    const noted = noteSave(store, operations);
    const write = async (operation: ItemOperation) => {
      if (runningSaves.isEnding) return notSent(operation, 'This change was not sent, because the program ended');
      // Anything else is refused before it is sent.
      if (isRecord(operation?.params)) noted.start(operation);
      return execute(operation);
    };
    const writeInTurn = async (operation: ItemOperation) => {
      const result = await limit(() => write(operation));
      noted.note(result);
      answers.add(result);
    };
    await Promise.all(
      operations.map((operation, index) => writes.run(items[index] ?? [], () => writeInTurn(operation))),
    );
    noted.end();
    answers.flush();
  }, operations[0]?.tablePath);
}

function noteSave(store: TableFinder, operations: readonly ItemOperation[]): NotedSave {
  const [first] = operations;
  const tablePath = String(first?.tablePath);
  const keyNames = keyNamesOf(store, tablePath);
  const isUndo = Boolean(first?.undoOf);
  if (isUndo && first?.batchId) return journal.join(first.batchId, keyNames);
  return journal.begin({ tablePath, keyNames, total: operations.length, isUndo });
}

function keyNamesOf(store: TableFinder, tablePath: string): string[] {
  const keySchema = store.getTableByPath(tablePath)?.tableDesc?.KeySchema ?? [];
  return keySchema.map(({ AttributeName }) => AttributeName);
}
