/*
 * Maps items onto the key of the target table and hands those that fit to one of two writers,
 * chosen by the mode. The key schema is read first, because both the mapping and the identity of a
 * candidate depend on it. Failures of the mapping and of the writing gather in the same
 * CopyCounts, whose result is the answer.
 */
import type { CopyItemsRequest, CopyTargetSchema } from '../../../shared/protocol/tableTools';
import { mapItemToKeySchema } from '../../../shared/text/keyMapping';
import { keyFingerprint } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { describedTable } from '../../connections/table/describedTable';
import type { RetryOptions } from '../retry';
import { type Candidate, CopyCounts } from './CopyCounts';
import { overwriteItems } from './overwriteItems';
import { putNewItems } from './putNewItems';

export interface CopyOptions {
  retry?: RetryOptions | undefined;
  /** Requests at a time. */
  concurrency?: number | undefined;
}

/** Writes items into a table that may have another key. One that fails leaves the others alone. */
export async function copyItems(
  target: DynamoTable,
  request: Extract<CopyItemsRequest, { action: 'copy' }>,
  options: CopyOptions,
) {
  const schema = await readTargetKeySchema(target, request.targetTablePath);
  const counts = new CopyCounts();
  const candidates = request.items.flatMap((item, index): Candidate[] => {
    const mapped = mapItemToKeySchema(item, schema.KeySchema, schema.AttributeDefinitions, request.keyMapping);
    // The index is the place in the request, so a failure can be traced to its item after others
    // have dropped out. The identity comes from the mapped key, since items with different source
    // keys may meet at one target key.
    if (mapped.ok) return [{ ...mapped, index, identity: keyFingerprint(mapped.key) }];
    counts.failed.push({ index, key: mapped.key, error: mapped.error });
    return [];
  });
  const write = request.mode === 'overwrite' ? overwriteItems : putNewItems;
  await write(target, candidates, counts, options);
  return counts.result;
}

/** Describes the table first when nobody did yet. */
export async function readTargetKeySchema(table: DynamoTable, tablePath: string): Promise<CopyTargetSchema> {
  const { tableName } = table;
  const { KeySchema = [], AttributeDefinitions = [] } = await describedTable(table);
  // A missing KeySchema has become an empty list by now. Failing here keeps items from being
  // mapped to no key at all.
  if (KeySchema.length === 0) {
    const message = `Could not read the key schema of "${tableName}".`;
    throw Object.assign(new Error(message), { code: 'SCHEMA_UNAVAILABLE' });
  }
  return {
    tablePath,
    tableName,
    KeySchema: KeySchema.map(({ AttributeName, KeyType }) => ({ AttributeName, KeyType })),
    AttributeDefinitions: AttributeDefinitions.map(({ AttributeName, AttributeType }) => ({
      AttributeName,
      AttributeType,
    })),
  };
}
