/*
 * Draws one scheduled export as a table row, with its texts from scheduleTexts and buttons to run,
 * pause, resume or remove it. The row keeps no state. Every button hands its action to act with
 * the id of the schedule, and removal needs a second click, for which the list above remembers
 * which row is asking.
 */
import type { ScheduledExportRun, ScheduledExportView } from '../../../shared/protocol/transfer';
import { Button, classNames } from '../../ui';
import { describeLastRun, describeNextRun, describeSchedule, scheduleLabel } from './scheduleTexts';
import type { ScheduledExports } from './useScheduledExports';

/**
 * A Record over the status type, so a new status does not compile until it has a color here.
 */
const STATUS_LOOK: Record<ScheduledExportRun['status'], string> = {
  running: 'text-info',
  success: 'text-good',
  error: 'text-bad',
};

export interface ScheduledExportRowProps {
  schedule: ScheduledExportView;
  /**
   * Disables all buttons of the row, so that no second action starts for a schedule that is still
   * being changed.
   */
  isBusy: boolean;
  act: ScheduledExports['act'];
  /** Whether the row asks if it should really go. */
  isAsking: boolean;
  /**
   * Called with true by Remove, and with false by both Confirm and Keep.
   */
  onAsk: (isAsking: boolean) => void;
}

export function ScheduledExportRow(props: ScheduledExportRowProps) {
  const { tablePath, format, every, keepLast, directory, lastRun } = props.schedule;
  // For the tooltip: the path of the written file after a success, otherwise the error if there is
  // one. A schedule that has not run yet has no tooltip.
  const runDetails = lastRun?.status === 'success' ? lastRun.filePath : lastRun?.error;
  return (
    <tr className="border-line border-t align-top">
      <td className="min-w-44 px-3 py-2 text-normal wrap-anywhere" title={tablePath}>
        {scheduleLabel(tablePath)}
      </td>
      <td className="px-3 py-2">{format.toUpperCase()}</td>
      <td className="whitespace-nowrap px-3 py-2">
        {describeSchedule(every)}
        {keepLast && `, keep ${keepLast}`}
      </td>
      <td className="w-1/5 max-w-0 truncate px-3 py-2" title={directory}>
        {directory}
      </td>
      <td className="whitespace-nowrap px-3 py-2 tabular-nums">{describeNextRun(props.schedule)}</td>
      <td
        className={classNames(
          'min-w-56 px-3 py-2 tabular-nums wrap-anywhere',
          lastRun ? STATUS_LOOK[lastRun.status] : 'text-faint',
        )}
        title={runDetails}
      >
        {describeLastRun(lastRun)}
      </td>
      <td className="px-3 py-1.5">
        <RowActions {...props} />
      </td>
    </tr>
  );
}

/**
 * A running export blocks only "Run now"; pausing and removing stay possible meanwhile.
 */
function RowActions({ schedule, isBusy, act, isAsking, onAsk }: ScheduledExportRowProps) {
  const { id, tablePath, enabled, running } = schedule;
  // Part of each aria-label except that of Keep, since the visible texts are the same in all rows.
  const label = scheduleLabel(tablePath);
  // Names what the click does, not the present state: an enabled schedule shows Pause and sends
  // enabled: false.
  const switchAction = enabled ? 'Pause' : 'Resume';
  return (
    <div className="flex justify-end gap-2">
      <Button
        size="xs"
        aria-label={`Run ${label} now`}
        isDisabled={isBusy || running}
        onClick={() => void act({ action: 'runNow', id })}
      >
        {running ? 'Running…' : 'Run now'}
      </Button>
      <Button
        size="xs"
        aria-label={`${switchAction} ${label}`}
        isDisabled={isBusy}
        onClick={() => void act({ action: 'update', id, schedule: { enabled: !enabled } })}
      >
        {switchAction}
      </Button>
      {isAsking ? (
        <>
          <Button
            size="xs"
            variant="danger"
            aria-label={`Confirm removing ${label}`}
            isDisabled={isBusy}
            onClick={() => {
              // Ends the question before the removal is requested, so a row that survives a
              // failure is back at its plain Remove button.
              onAsk(false);
              void act({ action: 'remove', id });
            }}
          >
            Confirm
          </Button>
          <Button size="xs" autoFocus isDisabled={isBusy} onClick={() => onAsk(false)}>
            Keep
          </Button>
        </>
      ) : (
        <Button size="xs" aria-label={`Remove ${label}`} isDisabled={isBusy} onClick={() => onAsk(true)}>
          Remove
        </Button>
      )}
    </div>
  );
}
