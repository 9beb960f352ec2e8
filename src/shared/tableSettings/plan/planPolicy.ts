/*
 * Plans attaching, replacing or deleting the resource-based policy of the table. The wanted policy
 * is first compared with the current one; only a real change goes on to validation and the
 * revision check. The call carries the revision it expects, and only a deletion asks for
 * confirmation.
 */
import type { ResourcePolicyDraft } from '../../protocol/tableSettings';
import { validationError } from '../../text/controlPlaneError';
import { normalizePolicyText, validateResourcePolicy } from '../resourcePolicy';
import { type PlanContext, requireArn, requireAvailable, settingsResourceName } from './PlanContext';

/** Without a `policy` none is attached. */
export type PolicyState = { policy?: string | undefined; revisionId?: string | undefined };

export function planPolicyOperation({ snapshot, draft, operations, confirmations }: PlanContext): void {
  const { resourcePolicy: wanted } = draft;
  // A draft with neither a deletion nor a text, even an empty one, asks for nothing.
  if (!wanted || (wanted.delete !== true && typeof wanted.policy !== 'string')) return;
  requireAvailable(snapshot.resourcePolicy, 'Resource-based policies are');
  const current: PolicyState = snapshot.resourcePolicy.available ? snapshot.resourcePolicy : {};
  // Comes before the revision check, so an unchanged policy passes even when the revision seen is
  // out of date.
  if (!isPolicyChanged(current, wanted)) return;
  const problem = wanted.delete ? undefined : validateResourcePolicy(wanted.policy);
  if (problem) throw validationError(problem);
  // Deletion and replacement share these members, so both are tied to the expected revision.
  const input = {
    ResourceArn: requireArn(snapshot, 'resource policies require'),
    ...expectedRevision(current, wanted),
  };
  const resource = settingsResourceName(snapshot.tableName);
  if (wanted.delete) {
    const values = { previousValue: 'attached', nextValue: 'deleted' };
    confirmations.push({ kind: 'policy-delete', resource, field: 'Resource-based policy', ...values });
    operations.push({ kind: 'delete-resource-policy', label: `${resource} delete resource policy`, input });
  } else {
    const label = `${resource} resource policy`;
    operations.push({ kind: 'put-resource-policy', label, input: { ...input, Policy: wanted.policy } });
  }
}

/** Another layout of the same document is no change. */
export function isPolicyChanged({ policy }: PolicyState, wanted: ResourcePolicyDraft): boolean {
  // Deleting where no policy is attached is no change.
  if (wanted.delete) return policy !== undefined;
  return normalizePolicyText(wanted.policy) !== normalizePolicyText(policy);
}

/** A policy that somebody else has attached or changed since the user saw it must not be lost. */
function expectedRevision(current: PolicyState, { revisionId: seen }: ResourcePolicyDraft) {
  // Two undefined revisions match, as for a table without a policy; "6" seen against a current "7"
  // throws.
  if (seen !== current.revisionId) {
    throw validationError(
      'The resource-based policy was changed by someone else. Fetch the settings again before you change it.',
    );
  }
  // Lets the call succeed only while there is still no policy attached. A deletion does not get
  // here, since it counts as a change only with a policy present.
  if (current.policy === undefined) return { ExpectedRevisionId: 'NO_POLICY' };
  return current.revisionId === undefined ? {} : { ExpectedRevisionId: current.revisionId };
}
