/*
 * Shows the table's name, billing mode and status, then up to two callouts worked out from the
 * snapshot. One warns while busyResourceOf finds a resource in the snapshot, the other lists the
 * unavailable settings with their reasons folded away. The component keeps no state and does not
 * lock any field itself; a reload is left to the caller, and a new snapshot is what changes the
 * display.
 */
import type { TableSettingsSnapshot } from '../../../../shared/protocol/tableSettings';
import { busyResourceOf } from '../../../../shared/tableSettings/busyResource';
import { Button, Callout, Heading, SectionLabel } from '../../../ui';
import { unavailableSettingsList } from '../draft/unavailableSettings';
import { StatusBadge } from '../editors/pieces';

export interface PageHeaderProps {
  /**
   * The billing mode is read from here and not from the draft, so a switch that is only drafted
   * does not alter the header.
   */
  snapshot: TableSettingsSnapshot;
  /**
   * Takes the "Fetch again" button away while a save runs; the warning around it stays.
   */
  isSaving: boolean;
  onReload: () => void;
}

/** Names the table, and says what of its settings cannot be changed now or at all. */
export function PageHeader({ snapshot, isSaving, onReload }: PageHeaderProps) {
  const { tableName, tableStatus, billingMode } = snapshot;
  // Each name is joined into the sentence and is also the key of its reason, so names have to
  // differ from one another.
  const unavailable = unavailableSettingsList(snapshot);
  return (
    <>
      <header className="flex items-end gap-4">
        <div className="min-w-0 flex-1">
          <SectionLabel className="mb-0.5 block">DynamoDB control plane</SectionLabel>
          <Heading className="wrap-anywhere">{tableName}</Heading>
          <div className="text-bar text-faint">
            Fresh from DynamoDB, {billingMode === 'PAY_PER_REQUEST' ? 'On-demand' : 'Provisioned'}
          </div>
        </div>
        <StatusBadge status={tableStatus} />
      </header>
      {busyResourceOf(snapshot) && (
        <Callout tone="warning" icon>
          DynamoDB is updating this table or one of its indexes. Settings remain read-only until every affected resource
          is ACTIVE.
          {!isSaving && (
            <Button size="xs" className="mt-2 flex" onClick={onReload}>
              Fetch again
            </Button>
          )}
        </Callout>
      )}
      {unavailable.length > 0 && (
        <Callout>
          Not available for this endpoint: {unavailable.map(({ name }) => name).join(', ')}. Those settings are hidden;
          everything else below can be changed.
          <details className="mt-1">
            <summary className="cursor-pointer font-medium">Why?</summary>
            <ul className="mt-1 list-disc pl-5 text-bar">
              {unavailable.map(({ name, reason }) => (
                <li key={name}>{reason}</li>
              ))}
            </ul>
          </details>
        </Callout>
      )}
    </>
  );
}
