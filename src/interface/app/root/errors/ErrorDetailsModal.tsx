import Copy from 'lucide-react/icons/copy';
import { useState } from 'react';
import type { ConditionalConflict } from '../../../../shared/protocol/operationErrors';
import { readMember } from '../../../../shared/text/causes';
import { copyToClipboard, formatSafeDiagnostics } from '../../../platform/safeErrors';
import { Button, CodeEditor, ModalBase, SegmentedControl } from '../../../ui';
import { ConditionalConflictDetails } from './ConditionalConflictDetails';
import { describeError, errorOf } from './describeError';

export interface ErrorDetailsModalProps {
  isVisible: boolean;
  onClose: () => void;
  /** An error, or a record with one in its `error`. */
  data?: unknown;
  /** The request that failed. */
  params?: unknown;
}

/** Everything that is known about a failure, without secrets. */
export function ErrorDetailsModal({ isVisible, onClose, data, params }: ErrorDetailsModalProps) {
  const conflict = conflictOf(data);
  return (
    <ModalBase
      isVisible={isVisible}
      onClose={onClose}
      modalTitle={conflict ? 'Conditional write conflict' : 'Error details'}
      className="error-modal h-[70vh] sm:w-200"
      noContentOverflow
      content={() => <ErrorDetailsView data={data} params={params} conflict={conflict} />}
      footer={() => null}
    />
  );
}

type View = 'conflict' | 'error' | 'params';

interface ErrorDetailsViewProps {
  data: unknown;
  params: unknown;
  conflict: ConditionalConflict | undefined;
}

function ErrorDetailsView({ data, params, conflict }: ErrorDetailsViewProps) {
  // Both are forgotten as soon as another failure is shown.
  const [choice, setChoice] = useState<{ data: unknown; view: View }>();
  const [copied, setCopied] = useState<{ data: unknown }>();
  const view = choice && choice.data === data ? choice.view : conflict ? 'conflict' : 'error';
  const isCopied = copied !== undefined && copied.data === data;
  const shown = { conflict, error: describeError(data), params };
  const text = formatSafeDiagnostics(shown[view]);
  const views = [
    ...(conflict ? [{ value: 'conflict' as const, label: 'Conflict' }] : []),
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
      {view === 'conflict' && conflict ? (
        <ConditionalConflictDetails details={conflict} />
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

function conflictOf(data: unknown): ConditionalConflict | undefined {
  const conflict = readMember(errorOf(data), 'conditionalConflict');
  return typeof conflict === 'object' && conflict !== null ? (conflict as ConditionalConflict) : undefined;
}
