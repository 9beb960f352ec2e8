/*
 * Shows what a save would do, and swaps that for its progress once it runs. Planned operations,
 * the "Nothing yet" sentence and the confirmations give way to the running steps, so nothing can
 * be confirmed for a save already under way. A problem is shown independently of the operations
 * and of the progress.
 */
import type {
  BillingMode,
  ControlPlaneError,
  TableSettingsConfirmation,
  TableSettingsProgress,
} from '../../../../shared/protocol/tableSettings';
import { Callout, HelperText, SectionCard } from '../../../ui';
import { ConfirmationList } from './ConfirmationList';
import { UpdateProgressSteps } from './UpdateSteps';
import type { Confirmations } from './useConfirmations';

/** What a save would do, or why there can be none. */
export interface Preview {
  /**
   * Shown in this order as a numbered list. The text is also the React key, so two equal texts
   * would clash.
   */
  operations: readonly string[];
  confirmations: readonly TableSettingsConfirmation[];
  /**
   * Suppresses the "Nothing yet" sentence when there are no operations, because a plan with a
   * problem does not mean that nothing was changed.
   */
  problem: ControlPlaneError | undefined;
}

export interface ReviewSectionProps {
  preview: Preview;
  given: Confirmations;
  /**
   * Its presence alone switches the view; back at undefined, the plan and the confirmations
   * return.
   */
  progress: TableSettingsProgress | undefined;
  billingMode: BillingMode;
}

/** Says in words what a save will do, before it does it and while it does it. */
export function ReviewSection({ preview, given, progress, billingMode }: ReviewSectionProps) {
  const { operations, confirmations, problem } = preview;
  return (
    <>
      <SectionCard kicker="Before you save" title="What will change">
        {operations.length > 0 && !progress && (
          <ol aria-label="Planned updates" className="flex list-decimal flex-col gap-1 pl-5 wrap-anywhere">
            {operations.map(operation => (
              <li key={operation}>{operation}</li>
            ))}
          </ol>
        )}
        {operations.length === 0 && !problem && (
          <HelperText>Nothing yet: all settings are as the table has them.</HelperText>
        )}
        {problem && (
          <Callout tone="danger" icon role="alert">
            {problem.message}
          </Callout>
        )}
        {progress && (
          <Callout title={`Applying ${progress.label}…`}>
            <UpdateProgressSteps progress={progress} />
            <p className="mt-2 text-bar">
              You can close this dialog: the updates go on, and a notice tells how they ended.
            </p>
          </Callout>
        )}
      </SectionCard>
      {!progress && <ConfirmationList plan={confirmations} given={given} billingMode={billingMode} />}
    </>
  );
}
