/*
 * Queues the removal and creation of global secondary indexes by appending to the operations and
 * confirmations of the shared plan. Deletions go in before creations, so that a name or a slot
 * freed by a save can be used again in the same save. New indexes are validated against what
 * remains on the table plus the drafts that come before them. The first problem throws, which ends
 * the planning.
 */
import type { GsiDraft, NewGlobalSecondaryIndex } from '../../protocol/tableSettings';
import { validationError } from '../../text/controlPlaneError';
import { MAX_GLOBAL_INDEXES } from '../limits';
import { keysOf, type NewIndexContext, projectedAttributesOf, validateGsiDraft } from '../validateGsiDraft';
import { type PlanContext, settingsResourceName } from './PlanContext';
import { requireCapacity } from './planCapacity';

/** A call for each index: DynamoDB deletes or builds one at a time. */
export function planIndexOperations(plan: PlanContext): void {
  // A missing update or a missing half of it reads as an empty list, which plans nothing.
  const { create = [], delete: deleted = [] } = plan.draft.globalSecondaryIndexUpdates ?? {};
  planDeletions(plan, deleted);
  planCreations(plan, create, deleted);
}

function planDeletions({ snapshot, operations, confirmations }: PlanContext, names: readonly string[]): void {
  const { tableName: TableName, indexes } = snapshot;
  const seen = new Set<string>();
  for (const name of names) {
    // Tested before the global lookup, so that a local index gets its own reason and not the
    // message that it does not exist.
    if (indexes.local.some(({ indexName }) => indexName === name)) {
      throw validationError(`${name} is a local secondary index. LSIs cannot be deleted after the table is created.`);
    }
    const index = indexes.global.find(({ indexName }) => indexName === name);
    if (!index) {
      throw validationError(`Global secondary index ${name || '(missing name)'} does not exist on this table.`);
    }
    // The snapshot stays as it is during planning, so a repeated name is still found above; only
    // this set notices it.
    if (seen.has(name)) {
      throw validationError(`Global secondary index ${name} was marked for deletion more than once.`);
    }
    seen.add(name);
    const resource = settingsResourceName(TableName, name);
    // Only an unknown count becomes "? items"; a count of 0 stays "0 items".
    const values = { previousValue: `${index.itemCount ?? '?'} items`, nextValue: 'deleted' };
    confirmations.push({ kind: 'gsi-delete', resource, field: 'Index', ...values });
    const input = { TableName, GlobalSecondaryIndexUpdates: [{ Delete: { IndexName: name } }] };
    operations.push({ kind: 'delete-gsi', label: `delete ${resource}`, indexName: name, input });
  }
}

function planCreations(plan: PlanContext, drafts: readonly GsiDraft[], deleted: readonly string[]): void {
  // Without drafts the limit is not tested, so a save that only deletes cannot fail on it.
  if (drafts.length === 0) return;
  const { snapshot, draft } = plan;
  const { indexes } = snapshot;
  // Three indexes with one deleted and two drafts give 3 - 1 + 2 = 4, which is what the limit
  // applies to.
  const remaining = indexes.global.map(({ indexName }) => indexName).filter(name => !deleted.includes(name));
  const count = remaining.length + drafts.length;
  if (count > MAX_GLOBAL_INDEXES) {
    throw validationError(
      `A table can have at most ${MAX_GLOBAL_INDEXES} global secondary indexes; this save would leave ${count}.`,
    );
  }
  // Local indexes take up names too, although they do not count toward the limit above. Both lists
  // are fresh arrays because the loop below appends to them, and the snapshot must not change.
  const takenNames = [...remaining, ...indexes.local.map(({ indexName }) => indexName)];
  const attributeDefinitions = [...snapshot.attributeDefinitions];
  // Holds the same two arrays that the loop extends, so each validation sees the drafts accepted
  // before. The billing mode is the one that the table will have after the save.
  const context: NewIndexContext = {
    takenNames,
    attributeDefinitions,
    billingMode: draft.billingMode ?? snapshot.billingMode,
  };
  for (const index of drafts) {
    const problem = validateGsiDraft(index, context);
    if (problem) throw validationError(problem);
    planCreation(plan, index, context);
    // Later ones of the same save have to agree with this one.
    takenNames.push(index.indexName);
    // After a draft that declares `status` as S, a second one that declares it as N is refused.
    attributeDefinitions.push(...keysOf(index));
  }
}

function planCreation(plan: PlanContext, draft: GsiDraft, { billingMode }: NewIndexContext): void {
  const { tableName: TableName } = plan.snapshot;
  const { indexName } = draft;
  const resource = settingsResourceName(TableName, indexName);
  const definition = indexDefinition(draft);
  // What an on-demand table shows for confirmation; with provisioned capacity the units replace
  // it.
  let effect = { field: 'Backfill', previousValue: 'none', nextValue: `${draft.projection.type} projection` };
  if (billingMode === 'PROVISIONED') {
    const capacity = requireCapacity(resource, draft.provisionedThroughput ?? {});
    // Set only here, so capacity left in the draft of an on-demand table is not sent.
    definition.ProvisionedThroughput = capacity;
    const nextValue = `${capacity.ReadCapacityUnits} RCU / ${capacity.WriteCapacityUnits} WCU`;
    effect = { field: 'Provisioned capacity', previousValue: 'none', nextValue };
  }
  plan.confirmations.push({ kind: 'gsi-create', resource, ...effect });
  plan.operations.push({
    kind: 'create-gsi',
    label: `create ${resource}`,
    indexName,
    input: {
      TableName,
      AttributeDefinitions: keysOf(draft).map(({ name, type }) => ({ AttributeName: name, AttributeType: type })),
      GlobalSecondaryIndexUpdates: [{ Create: definition }],
    },
  });
}

function indexDefinition(draft: GsiDraft): NewGlobalSecondaryIndex {
  const { type } = draft.projection;
  return {
    IndexName: draft.indexName,
    KeySchema: keysOf(draft).map(({ name }, position) => ({
      AttributeName: name,
      KeyType: position === 0 ? 'HASH' : 'RANGE',
    })),
    Projection: {
      ProjectionType: type,
      ...(type === 'INCLUDE' && { NonKeyAttributes: projectedAttributesOf(draft) }),
    },
  };
}
