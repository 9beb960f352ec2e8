import pLimit from 'p-limit';
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import type { ItemOperation, ItemOperationResult } from '../../../shared/protocol/tables';
import { logger } from '../../logging/logger';
import type { TableFinder } from '../requests/serveTable';
import { AnswerStream } from './AnswerStream';
import { identifyWrittenItems } from './identifyWrittenItems';
import { OrderedTasks } from './OrderedTasks';
import { RunningSaves } from './RunningSaves';
import { serveItemOperation } from './serveItemOperation';
import { notSent, WriteGate } from './WriteGate';
import { WriteJournal } from './WriteJournal';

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

/** Completes the saves under way, within ten seconds. The program must not end before. */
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
      limit: limitWrites,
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

/** Tells a page that was just opened what was written lately. It may know some or all of it. */
export function handleRecentWritesRequest(send: SendFunction): Listener<'RECENT_WRITES_REQUEST'> {
  return async () => {
    for (const { results, ...save } of await journal.read()) {
      const answers = new AnswerStream(
        results.map(({ id }) => id),
        part => send('RECENT_WRITES_RESULT', { ...save, results: part }),
      );
      for (const result of results) answers.add(result);
      answers.flush();
      if (results.length === 0) send('RECENT_WRITES_RESULT', { ...save, results });
    }
  };
}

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
    const noted = journal.begin(factsOf(store, operations));
    const write = async (operation: ItemOperation) => {
      if (runningSaves.isEnding) return notSent(operation, 'This change was not sent, because the program ended');
      noted.start(operation);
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
  });
}

function factsOf(store: TableFinder, operations: readonly ItemOperation[]) {
  const tablePath = String(operations[0]?.tablePath);
  const keySchema = store.getTableByPath(tablePath)?.tableDesc?.KeySchema ?? [];
  return { tablePath, total: operations.length, keyNames: keySchema.map(({ AttributeName }) => AttributeName) };
}
