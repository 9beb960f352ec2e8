import type { DynamoDB } from '@aws-sdk/client-dynamodb';
import { messageOf } from '../../../shared/text/causes';
import { failureKindOf, isRetryableError } from '../../../shared/text/failureKind';

export type Sleep = (milliseconds: number) => Promise<unknown>;

/** With the pause after each, about ten minutes. */
const MAX_CHECKS = 240;
const PAUSE_MS = 2_500;

/** Comes back when a new table can be used. Its failures say that there is a table. */
export async function waitUntilActive(dynamo: DynamoDB, tableName: string, sleep: Sleep): Promise<void> {
  for (let check = 1; !(await isActive(dynamo, tableName)); check++) {
    if (check === MAX_CHECKS) {
      throw new Error(
        `Table "${tableName}" was created, but did not become ACTIVE within 10 minutes. Check its status in AWS before retrying.`,
      );
    }
    await sleep(PAUSE_MS);
  }
}

async function isActive(dynamo: DynamoDB, TableName: string): Promise<boolean> {
  try {
    const { Table } = await dynamo.describeTable({ TableName });
    return Table?.TableStatus === 'ACTIVE';
  } catch (failure) {
    // A table that was just created is not known everywhere at once.
    if (failureKindOf(failure) === 'missing' || isRetryableError(failure)) return false;
    const message = `Table "${TableName}" was created, but its status cannot be read: ${messageOf(failure)}`;
    throw Object.assign(failure as Error, { message });
  }
}
