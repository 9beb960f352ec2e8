import pLimit from 'p-limit';
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import type { ItemOperation, ItemOperationResult } from '../../../shared/protocol/tables';
import type { ProfileStore } from '../../connections/store/ProfileStore';
import { logger } from '../../logging/logger';
import { executeItemOperation } from './executeItemOperation';
import { identifyWrittenItems } from './identifyWrittenItems';
import { OrderedTasks } from './OrderedTasks';

type Tables = Pick<ProfileStore, 'getTableByPath'>;
type Execute = (operation: ItemOperation) => Promise<ItemOperationResult>;

/** In characters of JSON: a message to a browser may hold 16 MB, and its text takes several times as much. */
const MAX_MESSAGE_LENGTH = 2_000_000;

/** Of one item, whichever messages its writes came in. */
const writes = new OrderedTasks();
const limitWrites = pLimit(8);

/** Carries out one change. */
export function handleItemOperationRequest(send: SendFunction, store: Tables): Listener<'ITEM_OPERATION_REQUEST'> {
  return async (_event, operation) => {
    logger.info('ITEM_OPERATION_REQUEST', operation.tablePath, operation.operationType, operation.id);
    const execute: Execute = change => executeItemOperation(store, change);
    for (const result of await executeInOrder(store, [operation], execute)) send('ITEM_OPERATION_RESULT', result);
  };
}

/** Carries out many changes at a time, but those of one item one after another. */
export function handleItemOperationRequests(send: SendFunction, store: Tables): Listener<'ITEM_OPERATION_REQUESTS'> {
  return async (_event, operations) => {
    logger.info('ITEM_OPERATION_REQUESTS', operations[0]?.tablePath, operations.length);
    const execute: Execute = change => limitWrites(() => executeItemOperation(store, change));
    const results = await executeInOrder(store, operations, execute);
    for (const part of splitIntoMessages(results)) send('ITEM_OPERATION_RESULTS', part);
  };
}

async function executeInOrder(store: Tables, operations: ItemOperation[], execute: Execute) {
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
