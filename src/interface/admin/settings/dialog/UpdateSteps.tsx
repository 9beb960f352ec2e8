/*
 * Draws the updates of a save as one ordered list, with a mark, a label and a state text for each.
 * The two exported components, for a failed save and for a running one, turn the arrays of labels
 * into steps, with the applied ones first. Both then go through the same list, which takes its
 * looks from a single table keyed by state.
 */
import type { ReactNode } from 'react';
import type { TableSettingsError, TableSettingsProgress } from '../../../../shared/protocol/tableSettings';
import { classNames, Spinner } from '../../../ui';

/**
 * 'skipped' and 'pending' share a mark and are both dimmed; only the text tells an update that was
 * given up from one still to come.
 */
type StepState = 'applied' | 'failed' | 'skipped' | 'running' | 'pending';

interface UpdateStep {
  label: string;
  state: StepState;
  /** How far a running step is. */
  detail?: string | undefined;
}

/**
 * `text` is used when a step has no detail. A running step therefore reads "Starting…" until its
 * progress brings one. The Record type demands an entry for each state.
 */
const LOOKS: Record<StepState, { mark: ReactNode; text: string; look: string }> = {
  applied: { mark: '✓', text: 'applied', look: 'text-good' },
  failed: { mark: '✕', text: 'failed', look: 'text-bad' },
  skipped: { mark: '–', text: 'not attempted', look: 'text-faint' },
  running: { mark: <Spinner className="size-3" />, text: 'Starting…', look: 'text-info' },
  pending: { mark: '–', text: 'waiting', look: 'text-faint' },
};

/** The updates of a save that has ended early: what was done, what went wrong, what was left. */
export function FailedUpdateSteps({ error }: { error: Partial<TableSettingsError> }) {
  // The defaults let an error without any step fields through: it gives an empty list, for which
  // nothing is drawn.
  const { appliedUpdates = [], failedUpdate, skippedUpdates = [] } = error;
  const steps = [
    ...stepsOf('applied', appliedUpdates),
    ...stepsOf('failed', failedUpdate ? [failedUpdate] : []),
    ...stepsOf('skipped', skippedUpdates),
  ];
  return <UpdateStepList aria-label="Update steps" steps={steps} />;
}

/**
 * Puts the running update between the applied and the pending ones: with two applied and one
 * pending there are four lines, the third with the spinner.
 */
export function UpdateProgressSteps({ progress }: { progress: TableSettingsProgress }) {
  const { appliedUpdates, label, detail, pendingUpdates } = progress;
  const steps: UpdateStep[] = [
    ...stepsOf('applied', appliedUpdates),
    { label, state: 'running', detail },
    ...stepsOf('pending', pendingUpdates),
  ];
  return <UpdateStepList aria-label="Update progress" steps={steps} />;
}

function stepsOf(state: StepState, labels: readonly string[]): UpdateStep[] {
  return labels.map(label => ({ label, state }));
}

/**
 * Labels serve as keys across all states, so the same label must not occur twice in one list.
 */
function UpdateStepList({ steps, 'aria-label': name }: { steps: readonly UpdateStep[]; 'aria-label': string }) {
  if (steps.length === 0) return null;
  return (
    <ol aria-label={name} className="flex flex-col gap-1 text-normal">
      {steps.map(({ label, state, detail }) => {
        const { mark, text, look } = LOOKS[state];
        const isDimmed = state === 'skipped' || state === 'pending';
        return (
          <li key={label} className="flex items-baseline gap-2">
            <span
              aria-hidden
              className={classNames('flex w-4 shrink-0 justify-center self-center font-semibold', look)}
            >
              {mark}
            </span>
            <span className={classNames('min-w-0 flex-1 wrap-anywhere', isDimmed && 'text-faint')}>{label}</span>
            <span className={classNames('shrink-0 text-bar tabular-nums', look)}>{detail ?? text}</span>
          </li>
        );
      })}
    </ol>
  );
}
