/*
 * Queues the removal and creation of table replicas, with a confirmation for each. Region names
 * are trimmed once at the entrance, then deletions are planned before creations. Creations are
 * judged by the stream and billing settings that the save will leave behind, and need the list of
 * deletions to refuse a Region that appears in both. The first problem throws.
 */
import type { TableSettingsSnapshot } from '../../protocol/tableSettings';
import { partitionRegions } from '../../text/awsRegions';
import { validationError } from '../../text/controlPlaneError';
import { replicaStreamProblem } from '../replicaStreamProblem';
import { type PlanContext, requireAvailable } from './PlanContext';

/** A call for each replica: DynamoDB adds or removes one at a time. */
export function planReplicaOperations(plan: PlanContext): void {
  const { create = [], delete: deletions = [] } = plan.draft.replicaUpdates ?? {};
  // Returns before availability is required, so a table without replica support can still save
  // other settings.
  if (create.length + deletions.length === 0) return;
  requireAvailable(plan.snapshot.replicas, 'Global table replicas are');
  // Creations are compared with this list, so both sides have to be trimmed in the same way.
  const deleted = deletions.map(region => region.trim());
  planDeletions(plan, deleted);
  planCreations(
    plan,
    create.map(({ region }) => region.trim()),
    deleted,
  );
}

function planDeletions({ snapshot, operations, confirmations }: PlanContext, regions: readonly string[]): void {
  const { tableName: TableName, replicas } = snapshot;
  for (const [position, region] of regions.entries()) {
    const replica = replicas.replicas.find(({ regionName }) => regionName === region);
    if (!replica) throw validationError(`This table has no replica in ${region || '(missing Region)'}.`);
    // `indexOf` gives the first position of a Region: in a list that names one Region twice, the
    // second entry at position 1 finds 0 and throws.
    if (regions.indexOf(region) < position) {
      throw validationError(`Replica ${region} was marked for deletion more than once.`);
    }
    const resource = `replica ${region}`;
    const values = { previousValue: replica.status, nextValue: 'deleted' };
    confirmations.push({ kind: 'replica-delete', resource, field: 'Replica', ...values });
    const input = { TableName, ReplicaUpdates: [{ Delete: { RegionName: region } }] };
    operations.push({ kind: 'delete-replica', label: `delete ${resource}`, regionName: region, input });
  }
}

function planCreations(plan: PlanContext, regions: readonly string[], deleted: readonly string[]): void {
  if (regions.length === 0) return;
  const { snapshot, draft, operations, confirmations } = plan;
  // A draft of the stream settings wins over the snapshot, so the same save may switch on the
  // stream that a replica needs.
  const streamProblem = replicaStreamProblem({ streams: draft.streams ?? snapshot.streams });
  if (streamProblem) throw validationError(streamProblem);
  // The mode after the save, because the confirmation tells what capacity the new replica will
  // have.
  const isOnDemand = (draft.billingMode ?? snapshot.billingMode) === 'PAY_PER_REQUEST';
  const nextValue = isOnDemand ? 'on-demand' : 'provisioned with auto scaling';
  for (const [position, region] of regions.entries()) {
    const problem = regionProblem(snapshot.replicas, region, deleted);
    if (problem) throw validationError(problem);
    // A repeated Region passes `regionProblem`, which knows the snapshot and the deletions but not
    // the other creations.
    if (regions.indexOf(region) < position) throw validationError(`Replica ${region} was added more than once.`);
    const resource = `replica ${region}`;
    confirmations.push({ kind: 'replica-create', resource, field: 'Capacity mode', previousValue: 'none', nextValue });
    const input = { TableName: snapshot.tableName, ReplicaUpdates: [{ Create: { RegionName: region } }] };
    operations.push({ kind: 'create-replica', label: `create ${resource}`, regionName: region, input });
  }
}

/**
 * Gives the first reason against a new replica in this Region, or undefined when there is none.
 * The order of the tests decides which message the user gets.
 */
function regionProblem(
  { region: ownRegion, replicas }: TableSettingsSnapshot['replicas'],
  region: string,
  deleted: readonly string[],
): string | undefined {
  if (!region) return 'Select a Region for the new replica.';
  if (region === ownRegion) return `${region} is this table's own Region; pick another Region for the replica.`;
  // For a table in eu-west-1, cn-north-1 fails here because it belongs to another partition.
  if (!partitionRegions(ownRegion).includes(region)) {
    return `${region} is not a DynamoDB Region in this table's partition.`;
  }
  // Has to precede the next test: a replica marked for deletion is still in the snapshot and would
  // otherwise be reported as already there.
  if (deleted.includes(region)) {
    return `Replica ${region} cannot be deleted and re-created in the same save. Save the deletion first.`;
  }
  if (replicas.some(({ regionName }) => regionName === region)) return `This table already has a replica in ${region}.`;
  return undefined;
}
