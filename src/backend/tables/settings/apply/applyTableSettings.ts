/*
 * Turns a draft of table settings into a plan and carries out its operations strictly in order.
 * Nothing is sent until the confirmations have been checked, and no operation starts until the
 * table has settled. Each operation reports its progress through `onProgress`, and the first
 * failure ends the run. Otherwise the last known description is completed into the settings that
 * the caller gets back.
 */
import type {
  TableSettingsApplyResult,
  TableSettingsDraft,
  TableSettingsError,
  TableSettingsSnapshot,
} from '../../../../shared/protocol/tableSettings';
import { planTableSettings } from '../../../../shared/tableSettings/plan/planTableSettings';
import { toChangeError } from '../../toControlPlaneError';
import { completeTableSettings } from '../read/readTableSettings';
import type { TableSettingsClient } from '../TableSettingsClient';
import { checkConfirmations, type TableSettingsConfirmations } from './checkConfirmations';
import { executeSettingsOperation } from './executeSettingsOperation';
import { isTableSettled } from './isUpdateApplied';
import { pollUntil } from './pollUntil';
import { DEFAULT_APPLY_OPTIONS, type SettingsApplyOptions } from './SettingsApplyOptions';

export interface SettingsToApply {
  /** As the table is now. */
  snapshot: TableSettingsSnapshot;
  draft: TableSettingsDraft;
  confirmations: TableSettingsConfirmations;
}

/**
 * Makes the draft true, one call after another, each of which is done when its change shows. What was applied before a
 * failure stays applied: the `TableSettingsError` tells which calls these are.
 */
export async function applyTableSettings(
  client: TableSettingsClient,
  { snapshot, draft, confirmations }: SettingsToApply,
  changes: Partial<SettingsApplyOptions> = {},
): Promise<TableSettingsApplyResult> {
  const plan = planTableSettings(snapshot, draft);
  // Throws before the first call to AWS, so a missing confirmation leaves the table as it was.
  checkConfirmations(plan, confirmations);
  const { operations } = plan;
  const appliedUpdates: string[] = [];
  // An empty plan hands back the given snapshot without reading the table again.
  if (operations.length === 0) return { settings: snapshot, noOp: true, appliedUpdates };

  const options = { ...DEFAULT_APPLY_OPTIONS, ...changes };
  const { now, onProgress, ...polling } = options;
  // This wait lies outside the `try` below: if it fails, no operation has begun and the error
  // carries no lists of updates.
  let description = await pollUntil(() => client.describeTable(), isTableSettled, polling);
  const labels = operations.map(({ label }) => label);
  for (const [position, operation] of operations.entries()) {
    const { label } = operation;
    const startedAt = now();
    const pendingUpdates = labels.slice(position + 1);
    // Never negative, even if the clock is set back during an operation.
    const elapsedMs = () => Math.max(0, now() - startedAt);
    // The applied labels are copied, because the array grows while a receiver may still hold an
    // earlier report.
    const report = (attempt: number, detail?: string) =>
      onProgress?.({
        label,
        appliedUpdates: [...appliedUpdates],
        pendingUpdates,
        elapsedMs: elapsedMs(),
        attempt,
        ...(detail !== undefined && { detail }),
      });
    report(0);
    try {
      // An operation may return no description; the latest one is kept then.
      description = (await executeSettingsOperation(client, operation, { options, elapsedMs, report })) ?? description;
    } catch (failure) {
      const steps = { failedUpdate: label, appliedUpdates, skippedUpdates: pendingUpdates };
      // With operations A, B and C and a failure in B, the error says failed B, applied [A] and
      // skipped [C]. It is a plain object, not an `Error`.
      throw { ...toChangeError(failure), ...steps } satisfies TableSettingsError;
    }
    // Reached only after the operation has finished, so the failing one is not listed as applied.
    appliedUpdates.push(label);
  }
  return { settings: await completeTableSettings(client, description), noOp: false, appliedUpdates };
}
