import pLimit from 'p-limit';
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import type { ItemOperation, ItemOperationResult } from '../../../shared/protocol/tables';
import { logger } from '../../logging/logger';
import type { TableFinder } from '../requests/serveTable';
import { identifyWrittenItems } from './identifyWrittenItems';
import { OrderedTasks } from './OrderedTasks';
import { serveItemOperation } from './serveItemOperation';

type Execute = (operation: ItemOperation) => Promise<ItemOperationResult>;

/** In characters of JSON: a message to a browser may hold 16 MB, and its text takes several times as much. */
const MAX_MESSAGE_LENGTH = 2_000_000;

/** Of one item, whichever messages its writes came in. */
const writes = new OrderedTasks();
const limitWrites = pLimit(8);

/** Carries out one change. */
export function handleItemOperationRequest(send: SendFunction, store: TableFinder): Listener<'ITEM_OPERATION_REQUEST'> {
  const executeItemOperation = serveItemOperation(store);
  return async (event, operation) => {
    const results = await executeInOrder(store, [operation], change => executeItemOperation(event, change));
    for (const result of results) send('ITEM_OPERATION_RESULT', result);
  };
}

/** Carries out many changes at a time, but those of one item one after another. */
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
    const results = await executeInOrder(store, operations, change =>
      limitWrites(() => executeItemOperation(event, change)),
    );
    for (const part of splitIntoMessages(results)) send('ITEM_OPERATION_RESULTS', part);
  };
}

async function executeInOrder(store: TableFinder, operations: ItemOperation[], execute: Execute) {
  const items = await identifyWrittenItems(store, operations);
  return Promise.all(operations.map((operation, index) => writes.run(items[index] ?? [], () => execute(operation))));
}

function splitIntoMessages(results: ItemOperationResult[]): ItemOperationResult[][] {
  let message: ItemOperationResult[] = [];
  let length = 0;
  const messages = [message];
  for (const result of results) {
    const resultLength = JSON.stringify(result).length;
    if (message.length > 0 && length + resultLength > MAX_MESSAGE_LENGTH) {
      message = [];
      length = 0;
      messages.push(message);
    }
    message.push(result);
    length += resultLength;
  }
  return messages;
}
