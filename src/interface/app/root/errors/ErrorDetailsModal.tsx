/*
 * Shows a failure in a dialog with up to three views: write conflicts, the described error and the
 * request's parameters. Conflicts come from the modal's state or are read out of the error itself.
 * The content then picks a view, turns its data into redacted text and uses that same text for the
 * editor and the clipboard. Choices that came with the failure become buttons in the footer.
 */
import Copy from 'lucide-react/icons/copy';
import { useState } from 'react';
import type { ConditionalConflict } from '../../../../shared/protocol/operationErrors';
import { readMember } from '../../../../shared/text/causes';
import { formatCount } from '../../../../shared/text/countOf';
import { copyToClipboard, formatSafeDiagnostics } from '../../../platform/safeErrors';
import type { ConflictReport, ErrorModalState } from '../../../state/errorModal';
import { Button, CodeEditor, ModalBase, ModalFooter, SegmentedControl } from '../../../ui';
import { ConflictReports } from './ConditionalConflictDetails';
import { describeError, errorOf } from './describeError';

export interface ErrorDetailsModalProps extends ErrorModalState {
  onClose: () => void;
}

/** Everything that is known about a failure, without secrets. */
export function ErrorDetailsModal({ isVisible, onClose, choices = [], ...failure }: ErrorDetailsModalProps) {
  // Reports handed over with the failure win, even an empty list. Only when there are none at all
  // is the error searched for a conflict.
  const conflicts = failure.conflicts ?? conflictsOf(failure.data);
  return (
    <ModalBase
      isVisible={isVisible}
      onClose={onClose}
      modalTitle={conflicts.length > 0 ? titleOf(conflicts.length, failure.conflictCount) : 'Error details'}
      className="error-modal h-[70vh] sm:w-200"
      noContentOverflow
      content={() => <ErrorDetailsView data={failure.data} params={failure.params} conflicts={conflicts} />}
      footer={() =>
        choices.length > 0 && (
          <ModalFooter>
            {choices.map(({ label, choose }) => (
              <Button
                key={label}
                onClick={() => {
                  // Closes before it acts: a choice may lead to another failure in this same
                  // dialog, which a later close would hide.
                  onClose();
                  choose();
                }}
              >
                {label}
              </Button>
            ))}
          </ModalFooter>
        )
      }
    />
  );
}

/**
 * The count may exceed the reports at hand. With 3 shown of 10 the title is "10 conditional write
 * conflicts, of which the first 3 are shown"; without a count, the number shown is taken as the
 * total.
 */
function titleOf(shown: number, count = shown): string {
  const title = count === 1 ? 'Conditional write conflict' : `${formatCount(count)} conditional write conflicts`;
  return count > shown ? `${title}, of which the first ${formatCount(shown)} are shown` : title;
}

type View = 'conflict' | 'error' | 'params';

interface ErrorDetailsViewProps {
  data: unknown;
  params: unknown;
  conflicts: readonly ConflictReport[];
}

function ErrorDetailsView({ data, params, conflicts }: ErrorDetailsViewProps) {
  // Both are forgotten as soon as another failure is shown.
  const [choice, setChoice] = useState<{ data: unknown; view: View }>();
  // Set only after the clipboard has taken the text; a failed copy leaves the label of the button
  // as it was.
  const [copied, setCopied] = useState<{ data: unknown }>();
  // A choice holds only for the very data it was made on. Otherwise the view falls back to the
  // conflicts, if there are some, or else to the error.
  const view = choice && choice.data === data ? choice.view : conflicts.length > 0 ? 'conflict' : 'error';
  // The test for undefined is needed because data can itself be undefined, and the button would
  // then say "Copied" before any click.
  const isCopied = copied !== undefined && copied.data === data;
  // The conflict entry holds the bare details, without the advice and item name that the reports
  // show on screen.
  const shown = { conflict: conflicts.map(({ details }) => details), error: describeError(data), params };
  // The one place where secrets are taken out, for display and copy alike. Text for either must
  // come from here and not from the raw data.
  const text = formatSafeDiagnostics(shown[view]);
  const views = [
    ...(conflicts.length > 0 ? [{ value: 'conflict' as const, label: 'Conflict' }] : []),
    { value: 'error' as const, label: 'Error' },
    ...(params ? [{ value: 'params' as const, label: 'Params' }] : []),
  ];

  return (
    <>
      <div className="flex items-center gap-3 p-4">
        {views.length > 1 && (
          <SegmentedControl<View>
            aria-label="Error details view"
            size="xs"
            value={view}
            onChange={view => setChoice({ data, view })}
            options={views}
          />
        )}
        {view === 'error' && <ErrorChips error={shown.error} />}
        <Button
          size="xs"
          icon={Copy}
          className="ml-auto"
          onClick={() =>
            copyToClipboard(text).then(
              () => setCopied({ data }),
              () => {},
            )
          }
        >
          {isCopied ? 'Copied' : 'Copy diagnostics'}
        </Button>
      </div>
      {view === 'conflict' ? (
        <ConflictReports reports={conflicts} />
      ) : (
        <div className="min-h-0 flex-1 border-line border-t">
          <CodeEditor
            aria-label="Diagnostics"
            language="json"
            value={text}
            options={{ readOnly: true, wordWrap: 'on' }}
          />
        </div>
      )}
    </>
  );
}

/**
 * Expects the described error, not the raw data. A status code of 400 becomes "HTTP 400"; a
 * missing code or status gives no chip, and with neither the list is left out.
 */
function ErrorChips({ error }: { error: unknown }) {
  const code = readMember(error, 'code');
  const statusCode = readMember(error, 'statusCode');
  const chips = [code && String(code), statusCode && `HTTP ${statusCode}`].filter(Boolean);
  if (chips.length === 0) return null;
  return (
    <ul className="flex min-w-0 flex-wrap gap-2">
      {chips.map(chip => (
        <li key={String(chip)} className="rounded-control bg-bad-tint px-2 py-0.5 font-code text-bad text-small">
          {String(chip)}
        </li>
      ))}
    </ul>
  );
}

/**
 * Wraps the conflict that an error carries in a single report, so that it can be drawn like those
 * from the state. Anything but an object counts as no conflict; beyond that the shape is taken on
 * trust.
 */
function conflictsOf(data: unknown): ConflictReport[] {
  const conflict = readMember(errorOf(data), 'conditionalConflict');
  if (typeof conflict !== 'object' || conflict === null) return [];
  const details = conflict as ConditionalConflict;
  return [
    { details, advice: 'Nothing was written: the table does not hold what the condition of this write asks for.' },
  ];
}
