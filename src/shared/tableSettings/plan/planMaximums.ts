/*
 * Compares the wanted maximums of on-demand throughput with the reported ones and queues one table
 * update for each resource that differs. A maximum that the draft leaves out is removed, unless
 * the draft lists it as kept. Provisioned tables are refused only when a new value is really asked
 * for.
 */
import { validationError } from '../../text/controlPlaneError';
import { type PlanContext, type PlannedResource, requirePositiveInteger, throughputUpdate } from './PlanContext';
import { quotaText } from './quotaText';

/** What DynamoDB takes for "no maximum". */
const NO_MAXIMUM = -1;

const MAXIMUMS = [
  { direction: 'read', member: 'MaxReadRequestUnits', key: 'maxReadRequestUnits' },
  { direction: 'write', member: 'MaxWriteRequestUnits', key: 'maxWriteRequestUnits' },
] as const;

export const MAXIMUM_NAMES = MAXIMUMS.map(({ key }) => key);

/**
 * Without this filter an untouched maximum would look absent and so be removed.
 */
const editedMaximums = ({ wanted }: PlannedResource) =>
  MAXIMUMS.filter(({ key }) => !wanted.keptMaximums?.includes(key));

/** The maximums of the table and of each index, which only on-demand tables have. */
export function planOnDemandMaximums(plan: PlanContext): void {
  const { snapshot, draft, resources } = plan;
  if (snapshot.billingMode === 'PROVISIONED') {
    if (!resources.some(asksForMaximum)) return;
    throw validationError('Maximum on-demand throughput only applies to PAY_PER_REQUEST tables.');
  }
  // Plans nothing when the same save changes the billing mode.
  if ((draft.billingMode ?? snapshot.billingMode) !== snapshot.billingMode) return;
  for (const resource of resources) planOnDemandMaximum(plan, resource);
}

/** DynamoDB may still report a maximum from before the table got provisioned capacity. */
function asksForMaximum(resource: PlannedResource): boolean {
  const { wanted, current } = resource;
  // With 500 reported, a wanted 500 or no value at all asks for nothing, while 501 does.
  return editedMaximums(resource).some(
    ({ key }) => wanted[key] !== undefined && wanted[key] !== current.onDemandThroughput[key],
  );
}

function planOnDemandMaximum(plan: PlanContext, resource: PlannedResource): void {
  const { wanted, current, name } = resource;
  const edited = editedMaximums(resource);
  // Runs before the comparison, so even an unchanged maximum has to be within the quota.
  for (const { direction, key } of edited) {
    if (wanted[key] !== undefined)
      checkMaximum(plan, `${name} maximum ${direction} request units`, direction, wanted[key]);
  }
  const changed = edited.filter(({ key }) => wanted[key] !== current.onDemandThroughput[key]);
  if (changed.length === 0) return;
  // Just the changed members are sent: 500 reported for reads and none wanted gives
  // `MaxReadRequestUnits: -1`.
  const OnDemandThroughput = Object.fromEntries(changed.map(({ member, key }) => [member, wanted[key] ?? NO_MAXIMUM]));
  plan.operations.push({
    kind: 'update-table',
    label: `${name} maximum on-demand throughput`,
    input: throughputUpdate(plan, resource, { OnDemandThroughput }),
  });
}

function checkMaximum({ snapshot: { quota } }: PlanContext, label: string, direction: 'read' | 'write', value: number) {
  requirePositiveInteger(label, value);
  // The quota itself is already too high: 40,000 allows 39,999 at most. A quota from any other
  // source is not enforced.
  if (quota.source !== 'service-quotas' || value < quota[direction]) return;
  throw validationError(`${label} must be lower than ${quotaText(quota, direction)}.`);
}
