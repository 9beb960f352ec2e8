import { createHash } from 'node:crypto';
import type {
  ItemOperation,
  ItemWriteOutput,
  TransactionOldItem,
  TransactWriteRequest,
} from '../../../shared/protocol/tables';
import { isTransientError } from '../../../shared/text/failureKind';
import { itemToAttributeValues } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { encodeEach } from '../../connections/table/losslessRequests';
import { toDataRequestError } from '../dataRequestError';
import type { TableFinder } from '../requests/serveTable';
import { readTransactionOldItems } from './readTransactionOldItems';
import { writeOutcomeOf } from './writeOutcome';

/** Carries out a transaction once, also when its first answer gets lost. */
export async function runItemTransaction(
  store: TableFinder,
  table: DynamoTable,
  { tablePath, keyChange, undoForce }: ItemOperation,
  params: TransactWriteRequest,
): Promise<ItemWriteOutput> {
  // Values that cannot be stored must be noticed before anything is sent.
  for (const entry of params.TransactItems) encodeEach(entry);
  const oldItems = await readTransactionOldItems(store, tablePath, params);
  if (keyChange && !undoForce) refuseUnseenAttributes(params, oldItems);
  return { ...(await sendTransaction(table, params)), oldItems };
}

/** Sends a transaction that has a token, and once more when its answer gets lost. */
export async function sendTransaction(table: DynamoTable, params: TransactWriteRequest) {
  const send = () => table.transactWrite(params);
  return send().catch(lost => {
    if (!isTransientError(lost)) throw lost;
    return send().catch(failure => {
      // Any other failure leaves open what became of the first.
      throw isRefusal(failure) || writeOutcomeOf(lost) === 'not-sent' ? failure : lost;
    });
  });
}

/** Whether the service has looked at the transaction, and will not carry it out. */
function isRefusal(failure: unknown): boolean {
  const { code = '' } = toDataRequestError(failure);
  return ['TransactionCanceledException', 'ValidationException'].includes(code);
}

/** With the token, AWS carries out the same transaction of the same operation only once, whenever it comes again. */
export function withToken(id: string, params: TransactWriteRequest): TransactWriteRequest {
  const {
    ClientRequestToken = createHash('sha256')
      .update(JSON.stringify([id, params]))
      .digest('hex')
      .slice(0, 36),
  } = params;
  return { ...params, ClientRequestToken };
}

/** DynamoDB takes no longer conditions, so those near its limits may not name all that the user has seen. */
const MAX_NAMES = 149;
const MAX_CONDITION_LENGTH = 4_060;

/**
 * A condition can say what attributes must be like, but not that there are no others. Those that were added since the
 * item was loaded would be gone with the old item.
 */
function refuseUnseenAttributes({ TransactItems }: TransactWriteRequest, oldItems: TransactionOldItem[]): void {
  // The item comes to its new key first, and then leaves the old one, maybe to another item.
  const [added, removed] = TransactItems;
  const stored = oldItems[1]?.Item;
  const { ExpressionAttributeNames = {}, ConditionExpression = '' } = removed?.Delete ?? removed?.Put ?? {};
  const comparedNames = Object.values(ExpressionAttributeNames);
  if (!stored || comparedNames.length > MAX_NAMES || ConditionExpression.length > MAX_CONDITION_LENGTH) return;
  const known = new Set([...comparedNames, ...Object.keys(added?.Put?.Item ?? {})]);
  if (Object.keys(stored).every(name => known.has(name))) return;
  throw Object.assign(new Error('The item has got more attributes since it was loaded.'), {
    name: 'TransactionCanceledException',
    code: 'TransactionCanceledException',
    CancellationReasons: [{ Code: 'None' }, { Code: 'ConditionalCheckFailed', Item: itemToAttributeValues(stored) }],
  });
}
