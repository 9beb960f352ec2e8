import { failureCauseOf } from '../../../shared/text/failureKind';
import { notifyTableMissing } from '../../connections/credentials/refresh/notifyTableMissing';
import type { DynamoTable } from '../../connections/table/DynamoTable';

/** Has the store look for the table again when a request failed because it is gone. */
export async function reportMissingTable(failure: unknown, table: DynamoTable, tablePath: string): Promise<void> {
  if (failureCauseOf(failure) !== 'missing') return;
  // What is missing may also be a stream, or another table that a statement names.
  await table.sdk
    .describeTable({ TableName: table.tableName })
    .catch(refusal => notifyTableMissing(refusal, tablePath));
}
