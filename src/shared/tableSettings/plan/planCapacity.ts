/*
 * Turns a draft's capacity settings into table updates, appended to the plan's operations. Either
 * the billing mode changes, in one call that also carries capacity when it becomes provisioned, or
 * a table that stays provisioned gets one call for the resources whose numbers differ. Both build
 * their capacity with capacityInput, which throws on a number that is missing or not a positive
 * integer.
 */
import type { CapacityUnits, ProvisionedThroughputInput, UpdateTableInput } from '../../protocol/tableSettings';
import { validationError } from '../../text/controlPlaneError';
import { type PlanContext, type PlannedResource, requirePositiveInteger, settingsResourceName } from './PlanContext';

/** A switch to provisioned capacity carries the capacity of the table and of every index. */
export function planBillingMode({ snapshot, draft, resources, operations, confirmations }: PlanContext): void {
  const { tableName: TableName, billingMode: current } = snapshot;
  const { billingMode = current } = draft;
  if (billingMode === current) return;
  if (!['PAY_PER_REQUEST', 'PROVISIONED'].includes(billingMode)) throw validationError('Select a valid capacity mode.');
  const resource = settingsResourceName(TableName);
  const values = { previousValue: current, nextValue: billingMode };
  confirmations.push({ kind: 'billing-mode', resource, field: 'Capacity mode', ...values });
  // A switch to provisioned takes the wanted numbers alone, with no fallback to the current ones,
  // so a number missing for the table or an index throws. A switch to on-demand spreads false,
  // which adds nothing.
  operations.push({
    kind: 'update-table',
    label: `${resource} capacity mode`,
    input: {
      TableName,
      BillingMode: billingMode,
      ...(billingMode === 'PROVISIONED' && capacityInput(resources, ({ wanted }) => wanted)),
    },
  });
}

/** One call for the table and all indexes whose capacity changes. */
export function planProvisionedCapacity({ snapshot, draft, resources, operations }: PlanContext): void {
  const { tableName: TableName, billingMode } = snapshot;
  // Any change of mode is left to planBillingMode, so capacity is not sent twice.
  if (billingMode !== 'PROVISIONED' || (draft.billingMode ?? billingMode) !== billingMode) return;
  // A number absent from the draft counts as unchanged. With 5 read and 5 write units now and only
  // 10 read units wanted, the resource counts as changed and goes out as 10 and 5, because the
  // input names both.
  const changed = resources.filter(({ wanted, current: { provisionedThroughput: current } }) => {
    const { readCapacityUnits = current.readCapacityUnits, writeCapacityUnits = current.writeCapacityUnits } = wanted;
    return readCapacityUnits !== current.readCapacityUnits || writeCapacityUnits !== current.writeCapacityUnits;
  });
  if (changed.length === 0) return;
  operations.push({
    kind: 'update-table',
    label: `${changed.map(({ name }) => name).join(', ')} provisioned capacity`,
    input: {
      TableName,
      ...capacityInput(changed, ({ wanted, current: { provisionedThroughput: current } }) => ({
        readCapacityUnits: wanted.readCapacityUnits ?? current.readCapacityUnits,
        writeCapacityUnits: wanted.writeCapacityUnits ?? current.writeCapacityUnits,
      })),
    },
  });
}

type CapacityInput = Pick<UpdateTableInput, 'ProvisionedThroughput' | 'GlobalSecondaryIndexUpdates'>;

function capacityInput(
  resources: readonly PlannedResource[],
  capacityOf: (resource: PlannedResource) => CapacityUnits,
): CapacityInput {
  const input: CapacityInput = {};
  for (const resource of resources) {
    const { name, indexName } = resource;
    const ProvisionedThroughput = requireCapacity(name, capacityOf(resource));
    // Only the table lacks an index name. The list of updates stays absent when no index is among
    // the resources.
    if (indexName === undefined) input.ProvisionedThroughput = ProvisionedThroughput;
    else {
      input.GlobalSecondaryIndexUpdates ??= [];
      input.GlobalSecondaryIndexUpdates.push({ Update: { IndexName: indexName, ProvisionedThroughput } });
    }
  }
  return input;
}

/** Throws when one of them is missing or no possible capacity. */
export function requireCapacity(resource: string, capacity: CapacityUnits): ProvisionedThroughputInput {
  return {
    ReadCapacityUnits: requirePositiveInteger(`${resource} read capacity units`, capacity.readCapacityUnits),
    WriteCapacityUnits: requirePositiveInteger(`${resource} write capacity units`, capacity.writeCapacityUnits),
  };
}
