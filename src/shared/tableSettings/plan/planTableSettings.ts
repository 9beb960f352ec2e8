/*
 * Checks a draft of table settings against the snapshot it is based on and turns the differences
 * into a list of operations and confirmations. Each planner gets the same context, and those shown
 * here append to its operations array, so the sequence of planner calls is the sequence of the
 * operations. Before that, the table and its indexes are paired with their drafts, which requires
 * the draft to name exactly the indexes of the snapshot. A problem leaves as a thrown error, so no
 * partial plan is returned.
 */
import type {
  IndexThroughputDraft,
  TableSettingsDraft,
  TableSettingsSnapshot,
  TableSettingsUpdatePlan,
} from '../../protocol/tableSettings';
import { validationError } from '../../text/controlPlaneError';
import { busyResourceOf } from '../busyResource';
import { type PlanContext, type PlannedResource, settingsResourceName } from './PlanContext';
import { planBillingMode, planProvisionedCapacity } from './planCapacity';
import { planIndexOperations } from './planIndexes';
import { planOnDemandMaximums } from './planMaximums';
import { planPolicyOperation } from './planPolicy';
import { planPrewarming, UNIT_NAMES, type WarmNames } from './planPrewarming';
import { planDeletionProtection, planPointInTimeRecovery, planTableClass } from './planProtection';
import { planReplicaOperations } from './planReplicas';
import { planStreams } from './planStreams';
import { planTagOperations } from './planTags';
import { planTimeToLive } from './planTimeToLive';

/**
 * Turns what is wanted into calls, in the order in which they have to run. Throws the first problem as a
 * `ControlPlaneError`. `warmNames` is how problems call warm throughput.
 */
export function planTableSettings(
  snapshot: TableSettingsSnapshot,
  draft: TableSettingsDraft,
  warmNames: WarmNames = UNIT_NAMES,
): TableSettingsUpdatePlan {
  // A draft that leaves the class out keeps the current one, which then passes through the same
  // check.
  const { tableClass = snapshot.tableClass } = draft;
  if (!['STANDARD', 'STANDARD_INFREQUENT_ACCESS'].includes(tableClass)) {
    throw validationError('Select a valid DynamoDB table class.');
  }
  // Checked before any planning, so a table that is still changing gives this message and not a
  // problem of a single setting.
  const busy = busyResourceOf(snapshot);
  if (busy) throw validationError(`${busy.name} is ${busy.status}. Wait until it is ACTIVE before saving settings.`);
  const resources = resourcesOf(snapshot, draft);
  // Shared by all planners below; the two arrays start empty and become the result.
  const plan: PlanContext = { snapshot, draft, resources, operations: [], confirmations: [] };
  planTableClass(plan);
  planBillingMode(plan);
  planProvisionedCapacity(plan);
  planDeletionProtection(plan);
  // Has to stay ahead of the replicas, since a new replica needs a stream that may be enabled in
  // the same save.
  planStreams(plan);
  planOnDemandMaximums(plan);
  planTimeToLive(plan);
  planPointInTimeRecovery(plan);
  planTagOperations(plan);
  planPolicyOperation(plan);
  planIndexOperations(plan);
  planPrewarming(plan, warmNames);
  planReplicaOperations(plan);
  return { operations: plan.operations, confirmations: plan.confirmations };
}

const FETCH_AGAIN = 'Somebody may have changed the indexes meanwhile: fetch the settings again.';

/**
 * Pairs the table and each index with its draft. An index that the draft lacks is an error, not a
 * request to delete it.
 */
function resourcesOf(snapshot: TableSettingsSnapshot, draft: TableSettingsDraft): PlannedResource[] {
  const { tableName, table, globalSecondaryIndexes } = snapshot;
  const drafts = indexDraftsByName(snapshot, draft);
  const indexes = globalSecondaryIndexes.map(current => {
    const { indexName } = current;
    const wanted = drafts.get(indexName);
    if (!wanted) {
      throw validationError(
        `Global secondary index ${indexName} is missing from the submitted settings. ${FETCH_AGAIN}`,
      );
    }
    return { name: settingsResourceName(tableName, indexName), indexName, current, wanted };
  });
  // The table itself comes first and has no indexName; the indexes follow in the order of the
  // snapshot.
  return [{ name: settingsResourceName(tableName), current: table, wanted: draft.table }, ...indexes];
}

/**
 * Refuses unknown and repeated names, while resourcesOf refuses absent ones. With indexes a and b,
 * a draft of a and c fails here for c, and a draft of a alone fails there for b.
 */
function indexDraftsByName(
  snapshot: TableSettingsSnapshot,
  draft: TableSettingsDraft,
): Map<string, IndexThroughputDraft> {
  const existing = new Set(snapshot.globalSecondaryIndexes.map(({ indexName }) => indexName));
  const drafts = new Map<string, IndexThroughputDraft>();
  for (const index of draft.globalSecondaryIndexes) {
    // The placeholder has blanks and parentheses, which no index name can have, so an empty name
    // ends in the error below.
    const name = index.indexName || '(missing name)';
    if (!existing.has(name)) {
      throw validationError(`Global secondary index ${name} does not exist on this table. ${FETCH_AGAIN}`);
    }
    if (drafts.has(name)) throw validationError(`Global secondary index ${name} was included more than once.`);
    drafts.set(name, index);
  }
  return drafts;
}
