/*
 * Plans paid increases of warm throughput for the table and its indexes. Each resource gets at
 * most one table update with its changed directions, but one confirmation for each direction. The
 * caller passes the names that validation messages use for the two values.
 */
import { validationError } from '../../text/controlPlaneError';
import { type PlanContext, type PlannedResource, requirePositiveInteger, throughputUpdate } from './PlanContext';
import { quotaText } from './quotaText';

export interface WarmNames {
  read: string;
  write: string;
}

export const UNIT_NAMES: WarmNames = { read: 'warm read units', write: 'warm write units' };
/** As the fields that the user fills in are labelled. */
export const FIELD_NAMES: WarmNames = { read: 'warm reads / second', write: 'warm writes / second' };

/**
 * `wantedKey` reads the draft, `currentKey` the snapshot, and `member` names the value in the
 * request.
 */
const DIRECTIONS = [
  {
    direction: 'read',
    field: 'Warm reads / second',
    member: 'ReadUnitsPerSecond',
    wantedKey: 'warmReadUnitsPerSecond',
    currentKey: 'readUnitsPerSecond',
  },
  {
    direction: 'write',
    field: 'Warm writes / second',
    member: 'WriteUnitsPerSecond',
    wantedKey: 'warmWriteUnitsPerSecond',
    currentKey: 'writeUnitsPerSecond',
  },
] as const;

/** AWS charges for warm throughput above what a table has grown by itself. */
export function planPrewarming(plan: PlanContext, names: WarmNames): void {
  for (const resource of plan.resources) planResource(plan, resource, names);
}

function planResource(plan: PlanContext, resource: PlannedResource, names: WarmNames): void {
  const changes = DIRECTIONS.flatMap(({ direction, field, member, wantedKey, currentKey }) => {
    const current = resource.current.warmThroughput[currentKey];
    const wanted = resource.wanted[wantedKey];
    // An absent value leaves the direction alone; nothing is removed here. The empty array makes
    // `flatMap` drop it.
    if (wanted === undefined || wanted === current) return [];
    // Validates both directions before anything is pushed for this resource.
    validateWarmThroughput(plan, { label: `${resource.name} ${names[direction]}`, direction, wanted, current });
    return [{ field, member, wanted, current }];
  });
  if (changes.length === 0) return;
  for (const { field, wanted, current } of changes) {
    // An unknown current value is shown as such, although validation counts it as 0.
    const values = { previousValue: current ?? ('Unavailable' as const), nextValue: wanted };
    plan.confirmations.push({ kind: 'paid-prewarming', resource: resource.name, field, ...values });
  }
  // Raising reads alone sends `ReadUnitsPerSecond` and leaves writes out.
  const WarmThroughput = Object.fromEntries(changes.map(({ member, wanted }) => [member, wanted]));
  plan.operations.push({
    kind: 'update-table',
    label: `${resource.name} paid pre-warming`,
    input: throughputUpdate(plan, resource, { WarmThroughput }),
  });
}

interface WarmChange {
  label: string;
  direction: 'read' | 'write';
  wanted: number;
  current: number | undefined;
}

function validateWarmThroughput({ snapshot: { quota } }: PlanContext, change: WarmChange): void {
  // With 0 for an unknown value, a positive number cannot count as a decrease.
  const { label, direction, wanted, current = 0 } = change;
  requirePositiveInteger(label, wanted);
  if (wanted < current) {
    throw validationError(`${label} cannot be decreased. DynamoDB warm throughput only supports increases.`);
  }
  // Here the quota itself is allowed: with 40,000, a wanted 40,000 passes and 40,001 throws.
  if (quota.source === 'service-quotas' && wanted > quota[direction]) {
    throw validationError(`${label} cannot exceed ${quotaText(quota, direction)}.`);
  }
}
