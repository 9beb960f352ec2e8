/*
 * Compares what a plan needs confirmed with what the user has confirmed. `readConfirmations`
 * reduces an incoming request to strict values, and `checkConfirmations` throws a validation error
 * for the first one that is missing. Kinds that the plan doesn't contain are skipped, so needless
 * confirmations do no harm.
 */
import type {
  TableSettingsConfirmation,
  TableSettingsUpdatePlan,
  UpdateTableSettingsRequest,
} from '../../../../shared/protocol/tableSettings';
import { POLICY_DELETE_WORD } from '../../../../shared/tableSettings/limits';
import { validationError } from '../../../../shared/text/controlPlaneError';

export interface TableSettingsConfirmations {
  tableClass: boolean;
  paidPrewarming: boolean;
  billingMode: boolean;
  indexCreation: boolean;
  replicaCreation: boolean;
  /** The names that the user typed. */
  indexDeletions: readonly string[];
  replicaDeletions: readonly string[];
  /** The word that the user typed. */
  policyDeletion?: string | undefined;
}

/** Reads them from a request. Only what is clearly a confirmation counts as one. */
export function readConfirmations(request: Partial<UpdateTableSettingsRequest>): TableSettingsConfirmations {
  // Anything but an array counts as no names, and entries that aren't text are dropped, so
  // `includes` later compares text with text.
  const texts = (names: unknown) => (Array.isArray(names) ? names.filter(name => typeof name === 'string') : []);
  return {
    tableClass: request.confirmedTableClassChange === true,
    paidPrewarming: request.confirmedPaidPrewarming === true,
    billingMode: request.confirmedBillingModeChange === true,
    indexCreation: request.confirmedIndexCreation === true,
    replicaCreation: request.confirmedReplicaCreation === true,
    indexDeletions: texts(request.confirmedIndexDeletions),
    replicaDeletions: texts(request.confirmedReplicaDeletions),
    policyDeletion: request.confirmedPolicyDeletion,
  };
}

/** Throws unless the user has confirmed everything that the plan asks for. */
export function checkConfirmations(
  { confirmations }: TableSettingsUpdatePlan,
  confirmed: TableSettingsConfirmations,
): void {
  // Demands a confirmation only if the plan has one of this kind. A single flag covers all the
  // plan's entries of that kind.
  const needs = (kind: TableSettingsConfirmation['kind'], isConfirmed: boolean, message: string) => {
    if (!isConfirmed && confirmations.some(confirmation => confirmation.kind === kind)) throw validationError(message);
  };
  /** Deletions are confirmed one by one, by the names at the end of their resources. */
  const needsName = (kind: 'gsi-delete' | 'replica-delete', typed: readonly string[], consequence: string) => {
    // Goes through every entry, so two deletions need two typed names. The first name that is
    // missing is the one reported.
    for (const { kind: needed, resource } of confirmations) {
      // Strips the leading word before comparing: "GSI by-email" is confirmed by "by-email", and
      // "replica eu-west-1" by "eu-west-1". The match is exact, including upper and lower case.
      if (needed !== kind || typed.includes(resource.replace(/^(?:GSI|replica) /, ''))) continue;
      const what = kind === 'gsi-delete' ? 'index' : 'Region';
      throw validationError(`Type the ${what} name to confirm deleting ${resource}. ${consequence}`);
    }
  };
  // The order of the calls from here on decides which message the user sees first when several
  // confirmations are missing.
  needs('table-class', confirmed.tableClass, 'Confirm the table class pricing change before saving.');
  needs('paid-prewarming', confirmed.paidPrewarming, 'Confirm the paid pre-warming charges before saving.');
  needs(
    'billing-mode',
    confirmed.billingMode,
    'Confirm the capacity mode change before saving. DynamoDB limits the changes within 24 hours.',
  );
  needs(
    'gsi-create',
    confirmed.indexCreation,
    'Confirm the global secondary index creation before saving. Backfilling an index consumes capacity and is billed.',
  );
  needsName('gsi-delete', confirmed.indexDeletions, 'Deleting an index cannot be undone.');
  needs(
    'replica-create',
    confirmed.replicaCreation,
    'Confirm the replica creation before saving. DynamoDB copies the whole table to the new Region and bills replicated writes and storage there.',
  );
  needsName('replica-delete', confirmed.replicaDeletions, 'The table copy in that Region is deleted.');
  // The typed word has to equal the constant exactly. An absent value fails the comparison and so
  // counts as not confirmed.
  needs(
    'policy-delete',
    confirmed.policyDeletion === POLICY_DELETE_WORD,
    `Type ${POLICY_DELETE_WORD} to confirm removing the resource-based policy. Access granted only by that policy stops immediately.`,
  );
}
