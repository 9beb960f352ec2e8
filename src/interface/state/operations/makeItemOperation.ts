import type {
  ExpressionMembers,
  ItemOperation,
  ItemWrite,
  TransactWriteEntry,
  TransactWriteRequest,
} from '../../../shared/protocol/tables';
import { parseTablePath } from '../../../shared/text/tablePath';
import type { Item } from '../../../shared/values';
import { randomId } from '../../utils/randomId';

export type WriteType = ItemWrite['operationType'];

/** What a write is made of: a whole item, the key of one, or the entries of a transaction. */
export interface WriteData {
  PUT: Item;
  DELETE: Item;
  UPDATE: Item;
  TRANSACT_WRITE: TransactWriteEntry[] | TransactWriteRequest;
  TRANSACT_WRITE_ITEMS: TransactWriteEntry[] | TransactWriteRequest;
}

/** The expressions go into the request, but not into that of a transaction. The rest is remembered with the write. */
export interface WriteOptions
  extends Pick<ExpressionMembers, 'ConditionExpression' | 'ExpressionAttributeNames' | 'ExpressionAttributeValues'>,
    Pick<
      ItemOperation,
      'place' | 'source' | 'madeAmong' | 'keyChange' | 'isInsert' | 'replaces' | 'undoOf' | 'undoForce'
    > {
  UpdateExpression?: string | undefined;
}

/** Builds one write of the queue. Give it an `id` when something must refer to it before it is queued. */
export function makeItemOperation<T extends WriteType>(
  tablePath: string,
  operationType: T,
  data: WriteData[T],
  id: string = randomId(3),
  options: WriteOptions = {},
): ItemOperation {
  const { ConditionExpression, ExpressionAttributeNames, ExpressionAttributeValues, UpdateExpression, ...remembered } =
    options;
  const guard = withoutEmpty({ ConditionExpression, ExpressionAttributeNames, ExpressionAttributeValues });
  return {
    tablePath,
    id,
    startDate: Date.now().toFixed(2),
    isLoading: false,
    ...describeWrite(operationType, data, parseTablePath(tablePath).tableName, { UpdateExpression, guard }),
    ...remembered,
  };
}

interface Expressions {
  UpdateExpression: string | undefined;
  guard: ExpressionMembers;
}

function describeWrite(
  operationType: WriteType,
  data: WriteData[WriteType],
  TableName: string,
  { UpdateExpression, guard }: Expressions,
): ItemWrite {
  // The caller's signature pairs each type with its data.
  const item = data as Item;
  switch (operationType) {
    case 'PUT':
      return { operationType, params: { TableName, Item: item, ...guard } };
    case 'DELETE':
      return { operationType, params: { TableName, Key: item, ...guard } };
    case 'UPDATE':
      return { operationType, params: { TableName, Key: item, UpdateExpression, ...guard } };
    case 'TRANSACT_WRITE':
    case 'TRANSACT_WRITE_ITEMS': {
      const transaction = data as WriteData['TRANSACT_WRITE'];
      return {
        operationType,
        params: { TransactItems: 'TransactItems' in transaction ? transaction.TransactItems : transaction },
      };
    }
  }
}

/** DynamoDB refuses empty expressions and empty lists of names or values. */
function withoutEmpty(members: ExpressionMembers): ExpressionMembers {
  return Object.fromEntries(Object.entries(members).filter(([, member]) => member && Object.keys(member).length > 0));
}
