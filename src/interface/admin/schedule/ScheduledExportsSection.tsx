/*
 * The section for exports that are written to a local folder on a schedule: a heading, the form
 * for a new schedule when it is open, the last error and the list. A single useScheduledExports
 * feeds all of it, with request going to the form and act to the rows. Whether the form is open is
 * a draft of its own, apart from the fields typed in it.
 */
import Plus from 'lucide-react/icons/plus';
import { useState } from 'react';
import { Button, Callout, EmptyState, Heading, HelperText, PanelFrame, Spinner } from '../../ui';
import { useDraft } from '../../utils/useDraft';
import { ScheduledExportRow } from './ScheduledExportRow';
import { ScheduleForm } from './ScheduleForm';
import { type ScheduledExports, useScheduledExports } from './useScheduledExports';

/** The exports that repeat themselves. The backend runs them whether or not this is shown. */
export function ScheduledExportsSection() {
  const exports = useScheduledExports();
  const [isFormOpen, setFormOpen] = useDraft('schedule: open', () => false);
  // False until the form is closed for the first time here. The button therefore does not grab the
  // focus when the page merely opens, but takes it back once the form is gone.
  const [wasClosed, setWasClosed] = useState(false);
  // Passed to ScheduleForm, which calls it after a save as well as on Cancel.
  const closeForm = () => {
    setFormOpen(false);
    setWasClosed(true);
  };
  return (
    <section aria-label="Scheduled local exports" className="@container flex flex-col gap-4 text-soft">
      <header className="flex items-start gap-4">
        <div className="min-w-0 flex-1">
          <Heading>Scheduled local exports</Heading>
          <HelperText className="mt-1 max-w-prose text-pretty">
            Whole-table exports written to a folder on this computer while Sorvanta is open. Each schedule keeps its own
            timestamped JSON or CSV files. Missed daily runs are caught up at the next start.
          </HelperText>
        </div>
        {!isFormOpen && (
          // The form had the focus.
          <Button icon={Plus} autoFocus={wasClosed} onClick={() => setFormOpen(true)}>
            New schedule
          </Button>
        )}
      </header>
      {isFormOpen && <ScheduleForm request={exports.request} onClose={closeForm} />}
      {exports.error && (
        <Callout tone="danger" icon role="alert">
          {exports.error}
        </Callout>
      )}
      <ScheduleList {...exports} />
    </section>
  );
}

/**
 * In the order of the cells in ScheduledExportRow. The column of the buttons follows them with a
 * header that only has an aria-label.
 */
const TITLES = ['Table', 'Format', 'Schedule', 'Directory', 'Next run', 'Last run'];

/**
 * Shows a spinner, a note that there are no schedules, or the table.
 */
function ScheduleList({ schedules, busyIds, act }: ScheduledExports) {
  // One id for the whole list, so at most one row asks for confirmation. Clicking Remove in a
  // second row takes the question away from the first.
  const [askingId, setAskingId] = useState<string>();
  // Undefined means that the schedules are not known yet, unlike an empty list.
  if (!schedules) return <Spinner label="Loading schedules…" />;
  if (schedules.length === 0) return <EmptyState size="sm" title="No scheduled exports yet." />;
  return (
    <PanelFrame className="overflow-x-auto">
      <table className="w-full min-w-5xl text-left">
        <thead className="bg-panel text-bar text-faint">
          <tr>
            {TITLES.map(title => (
              <th key={title} className="whitespace-nowrap px-3 py-1.5 font-medium">
                {title}
              </th>
            ))}
            <th aria-label="Actions" />
          </tr>
        </thead>
        <tbody>
          {schedules.map(schedule => (
            <ScheduledExportRow
              key={schedule.id}
              schedule={schedule}
              isBusy={busyIds.has(schedule.id)}
              act={act}
              isAsking={askingId === schedule.id}
              onAsk={isAsking => setAskingId(isAsking ? schedule.id : undefined)}
            />
          ))}
        </tbody>
      </table>
    </PanelFrame>
  );
}
