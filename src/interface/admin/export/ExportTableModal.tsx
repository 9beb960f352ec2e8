/*
 * Lets the user choose between a scan into a local file and DynamoDB's own export to S3, then
 * starts the chosen one. The choice lives in component state and is mirrored in a module variable,
 * from which the next opened modal begins. Starting goes through one function: S3 begins at once,
 * a file only after the save dialog gave a path. The export hook then holds the progress, which
 * ExportDialog shows.
 */
import Download from 'lucide-react/icons/download';
import { useRef, useState } from 'react';
import { parseTablePath } from '../../../shared/text/tablePath';
import { platform } from '../../platform';
import type { DialogControl } from '../../state/dialogs';
import { notifyError, notifyInfo } from '../../state/Notifications';
import { hasWaitingChanges, ItemOperationsContext } from '../../state/operations';
import { Callout, RadioGroup } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { formatBytes, useUnsavedWarning } from '../../workspace';
import { ExportDialog } from './ExportDialog';
import { type S3Destination, S3DestinationFields } from './S3DestinationFields';
import { isS3Destination } from './s3Destination';
import { useTableExport } from './useTableExport';

const TO_FILE = 'Regular - Scan and save to local file';
const TO_S3 = "Using 'Export to S3' feature";
/**
 * The assumed pace for the estimated time, 60 MiB a minute: 157,286,400 bytes (150 MiB) give 2.5
 * minutes.
 */
const BYTES_PER_MINUTE = 60 * 1024 ** 2;

/**
 * Keeps the S3 fields even while the file method is chosen, so switching back and forth loses
 * nothing.
 */
interface Choice extends S3Destination {
  method: typeof TO_FILE | typeof TO_S3;
}

/** What the user chose last, for the next time. */
let lastChoice: Choice = { method: TO_FILE, path: '', bucketOwner: '', format: 'DYNAMODB_JSON' };

export interface ExportTableModalProps extends DialogControl {
  tablePath: string;
  /** Both are estimates of AWS. */
  bytes?: number | undefined;
  itemsCount: number;
}

/** Exports a whole table, to a file or into S3. Closing it ends the export to a file. */
export function ExportTableModal({ tablePath, bytes = 0, itemsCount, ...control }: ExportTableModalProps) {
  const { tableName } = parseTablePath(tablePath);
  const tableExport = useTableExport(tablePath, itemsCount);
  const hasChanges = useStoreSelector(ItemOperationsContext, state => hasWaitingChanges(state, tablePath));
  // The remembered choice is read on mounting only; from then on the state leads and the variable
  // follows.
  const [choice, setChoice] = useState(lastChoice);
  // A ref, since a second click must see the new value at once, without waiting for a render.
  const isChoosingFile = useRef(false);
  const isBusy = tableExport.state.status === 'running';
  // The method cannot be switched while an export runs, as the radio group is disabled then. So
  // this also tells what kind the running export is.
  const isToFile = choice.method === TO_FILE;
  // Nothing is left of a file that is not complete, but DynamoDB exports into S3 by itself.
  useUnsavedWarning(isBusy && isToFile);
  // When false, the dialog gets no export handler, which disables the button and submitting alike.
  const canExport = isToFile || isS3Destination(choice.path, choice.bucketOwner);

  // Merges a part into the whole choice, for the radio group as well as for the S3 fields.
  function change(changes: Partial<Choice>): void {
    lastChoice = { ...choice, ...changes };
    setChoice(lastChoice);
  }
  async function start(): Promise<void> {
    // The state is not yet running while the save dialog is open, so this guard keeps a second
    // click from opening another one.
    if (isChoosingFile.current) return;
    if (!isToFile) return tableExport.exportToS3(choice);
    isChoosingFile.current = true;
    const path = await chooseFile(tableName);
    // Reached after a failure too, because chooseFile catches its errors; if it threw, the flag
    // would stay set and block later starts.
    isChoosingFile.current = false;
    if (path !== undefined) tableExport.exportToFile(path);
  }

  return (
    <ExportDialog
      {...control}
      title="Export Table Data"
      tableExport={tableExport}
      onExport={canExport ? () => void start() : undefined}
      icon={Download}
      stopLabel="Cancel"
    >
      <p>
        You're about to export all data from the table <b className="text-normal wrap-anywhere">{tableName}</b>. Select
        the export method:
      </p>
      {hasChanges && (
        <Callout tone="warning">Your unsaved changes are not in the table yet, nor in its export.</Callout>
      )}
      <RadioGroup
        aria-label="Export method"
        isDisabled={isBusy}
        value={choice.method}
        onChange={method => change({ method })}
        options={[
          {
            value: TO_FILE,
            label: TO_FILE,
            hint: `DynamoDB reports approximately ${itemsCount.toLocaleString()} records and ~${formatBytes(bytes)} of data. Estimated time: ${(bytes / BYTES_PER_MINUTE).toFixed(1)} minutes.`,
          },
          {
            value: TO_S3,
            label: TO_S3,
            hint: 'Managed export requires point-in-time recovery (PITR) to already be enabled. Sorvanta will not change that setting automatically.',
          },
        ]}
      />
      {!isToFile && <S3DestinationFields value={choice} onChange={change} isDisabled={isBusy} />}
    </ExportDialog>
  );
}

/**
 * Gives undefined when the dialog is cancelled, returns no path or fails. The user has been told
 * by then, so the caller can simply stop.
 */
async function chooseFile(tableName: string): Promise<string | undefined> {
  try {
    const { canceled, filePath } = await platform.dialog.showSaveDialog({
      buttonLabel: 'Export',
      title: tableName,
      defaultPath: tableName,
      filters: [
        { name: 'JSON', extensions: ['json'] },
        { name: 'CSV', extensions: ['csv'] },
      ],
    });
    if (!canceled && filePath) return filePath;
    notifyInfo('Export aborted');
  } catch (error) {
    notifyError(error, 'Export failed');
  }
  return undefined;
}
