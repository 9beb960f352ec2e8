/*
 * Lets the user choose a table and a destination in S3, then starts the export and shows its state
 * through the shared export dialog. The choice lives in the component's state and in a module
 * variable, so it is there again when the dialog is next opened. Region and table name are cut out
 * of the chosen label and joined with the profile into the path that the export hook works on.
 * Once a running export is no longer watched, the caller is told through onLeft.
 */
import Upload from 'lucide-react/icons/upload';
import { useEffect, useEffectEvent, useState } from 'react';
import type { S3ExportRunning } from '../../../shared/protocol/transfer';
import { tablePathOf } from '../../../shared/text/tablePath';
import type { DialogControl } from '../../state/dialogs';
import { HelperText, Select } from '../../ui';
import { ExportDialog } from '../export/ExportDialog';
import { type S3Destination, S3DestinationFields } from '../export/S3DestinationFields';
import { isS3Destination } from '../export/s3Destination';
import { useTableExport } from '../export/useTableExport';

/**
 * With more tables than this, the list of tables can be searched.
 */
const LONG_LIST = 30;

interface Choice extends S3Destination {
  /** As in "eu-west-1 - orders". */
  table?: string;
}

/** What the user chose last, for the next time. */
let lastChoice: Choice = { path: '', bucketOwner: '', format: 'DYNAMODB_JSON' };

export interface ExportToS3ModalProps extends DialogControl {
  /** Each as in "eu-west-1 - orders". */
  tables: readonly string[];
  /**
   * Completes the table path, since the labels hold only region and table name.
   */
  profileName: string;
  /** Nobody watches the export any more: it has ended, or goes on without this dialog. */
  onLeft: () => void;
}

/** Has DynamoDB export a table into S3. Closing the dialog only ends the watching. */
export function ExportToS3Modal({ tables, profileName, onLeft, ...control }: ExportToS3ModalProps) {
  const [choice, setChoice] = useState(lastChoice);
  // The last one may belong to another profile.
  const table = tables.find(name => name === choice.table);
  // "eu-west-1 - orders" gives "eu-west-1" and "orders": the hyphens inside the region have no
  // spaces around them and do not split it. Without a table both parts are empty, and canExport
  // keeps such a path from being exported.
  const [region = '', tableName = ''] = table?.split(' - ') ?? [];
  const tablePath = tablePathOf({ profileName, region, tableName });
  const tableExport = useTableExport(tablePath, 0, describeProgress);
  const isBusy = tableExport.state.status === 'running';
  const canExport = table !== undefined && isS3Destination(choice.path, choice.bucketOwner);
  const isWatched = isBusy && control.isVisible;
  // Gives the cleanup below the latest onLeft without making it a dependency, which would run the
  // cleanup whenever the caller passes a new function.
  const leave = useEffectEvent(onLeft);
  // The cleanup does the telling: it runs when the export stops running, the dialog is hidden or
  // the component unmounts, but not if no export was being watched.
  useEffect(() => (isWatched ? () => leave() : undefined), [isWatched]);

  function change(changes: Partial<Choice>): void {
    // Written to both places, so the choice survives even if the dialog closes without an export.
    lastChoice = { ...choice, ...changes };
    setChoice(lastChoice);
  }

  return (
    <ExportDialog
      {...control}
      title="Export Table Data to S3"
      tableExport={tableExport}
      onExport={canExport ? () => tableExport.exportToS3(choice) : undefined}
      icon={Upload}
      stopLabel="Stop monitoring"
    >
      <Select
        label="Table to export"
        data-autofocus=""
        placeholder="Select a table…"
        isSearchable={tables.length > LONG_LIST}
        isDisabled={isBusy}
        options={tables.map(name => ({ value: name, label: name }))}
        value={table}
        onChange={name => change({ table: name })}
      />
      <HelperText>
        Point-in-time recovery (PITR) must already be enabled for the table. Sorvanta will validate it and will not
        change the setting.
      </HelperText>
      <S3DestinationFields value={choice} onChange={change} isDisabled={isBusy} />
    </ExportDialog>
  );
}

function describeProgress({ exportStatus, pollCount }: S3ExportRunning): string {
  // Before the first status check there is no count to show, so the text only says that the export
  // has started.
  return pollCount > 0
    ? `AWS export is ${exportStatus}. Status check #${pollCount}. Closing stops monitoring, but the AWS job continues.`
    : 'AWS export started. Closing stops monitoring, but the job continues and remains visible on this page.';
}
