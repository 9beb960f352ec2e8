/*
 * Edits the pending replica changes of a table: Regions to add and replicas to delete. The parent
 * owns these lists, and each action hands it a complete new `updates` object without changing the
 * old one. Only the Region picked in the select is kept here. Existing replicas stay in the list
 * when marked for deletion, whereas a pending one disappears when removed.
 */
import { useState } from 'react';
import type {
  BillingMode,
  ReplicaSettings,
  ReplicaSummary,
  TableSettingsDraft,
} from '../../../../shared/protocol/tableSettings';
import { replicaStreamProblem, type StreamState } from '../../../../shared/tableSettings/replicaStreamProblem';
import { Button, Callout, HelperText, NativeSelect } from '../../../ui';
import { ResourceList, ResourceRow } from './pieces';

/**
 * The draft leaves this out where replicas are not available, so the type takes the undefined away
 * and the parent has to pass real lists.
 */
type ReplicaUpdates = NonNullable<TableSettingsDraft['replicaUpdates']>;

export interface ReplicasEditorProps {
  replicas: ReplicaSettings;
  updates: ReplicaUpdates;
  /** As they will be after the save. */
  context: { streams: StreamState; billingMode: BillingMode };
  isDisabled: boolean;
  onChange: (updates: ReplicaUpdates) => void;
}

export function ReplicasEditor({ replicas, updates, context, isDisabled, onChange }: ReplicasEditorProps) {
  // Holds only a wish. What the select shows and what gets added is `selected`, which is checked
  // against the current choices.
  const [picked, setPicked] = useState<string>();
  const pending = updates.create.map(({ region }) => region);
  // Leaves out Regions that are already pending, so the same one cannot be added twice. Removing a
  // pending replica brings its Region back.
  const choices = (replicas.available ? replicas.regionChoices : []).filter(region => !pending.includes(region));
  // Falls back to the first choice when nothing is picked or the pick is no longer offered. It is
  // undefined only when no choices are left, which also disables the button.
  const selected = choices.find(region => region === picked) ?? choices[0];
  // Judged by the streams and billing mode planned in the draft, so a change elsewhere in the
  // dialog can allow or block adding before anything is saved.
  const streamProblem = replicaStreamProblem(context);

  function add(): void {
    if (!selected) return;
    onChange({ ...updates, create: [...updates.create, { region: selected }] });
    // The Region just added leaves the choices, so the select starts again from the first one
    // left.
    setPicked(undefined);
  }
  function toggleDelete(region: string): void {
    const others = updates.delete.filter(deleted => deleted !== region);
    // A shorter list means that the Region was marked, so it is now kept. With `eu-west-1` marked,
    // `others` is empty and 0 < 1 leaves it unmarked. On the next click 0 < 0 is false, and it is
    // added again.
    onChange({ ...updates, delete: others.length < updates.delete.length ? others : [...others, region] });
  }

  return (
    <div className="flex flex-col gap-3">
      {replicas.replicas.length + pending.length === 0 ? (
        <HelperText>
          This table has no replicas in other Regions{replicas.region && ` (it lives in ${replicas.region})`}.
        </HelperText>
      ) : (
        <ResourceList>
          {replicas.replicas.map(replica => (
            <ReplicaRow
              key={replica.regionName}
              replica={replica}
              isPendingDelete={updates.delete.includes(replica.regionName)}
              isDisabled={isDisabled}
              onToggleDelete={() => toggleDelete(replica.regionName)}
            />
          ))}
          {pending.map(region => (
            <ResourceRow
              key={region}
              name={region}
              kind="REPLICA"
              status="WILL BE CREATED"
              pending="create"
              facts={[]}
              actions={
                <Button
                  size="xs"
                  aria-label={`Remove pending replica ${region}`}
                  isDisabled={isDisabled}
                  onClick={() =>
                    onChange({ ...updates, create: updates.create.filter(replica => replica.region !== region) })
                  }
                >
                  Remove
                </Button>
              }
            />
          ))}
        </ResourceList>
      )}
      {streamProblem && (
        <Callout tone="warning" role="status">
          {streamProblem}
        </Callout>
      )}
      {!streamProblem && context.billingMode === 'PROVISIONED' && (
        <Callout>
          This table uses provisioned capacity. DynamoDB only adds replicas to provisioned tables that have auto scaling
          on the table and every global secondary index; on-demand tables need no extra setup.
        </Callout>
      )}
      <div className="flex items-end gap-2">
        <NativeSelect
          label="Region for a new replica"
          aria-label="New replica Region"
          options={choices.length > 0 ? choices : [{ value: '', label: 'No Regions left' }]}
          value={selected ?? ''}
          onChange={setPicked}
          isDisabled={isDisabled || choices.length === 0}
        />
        <Button isDisabled={isDisabled || !selected || streamProblem !== undefined} onClick={add}>
          Add replica
        </Button>
      </div>
    </div>
  );
}

/**
 * The row does not know the pending lists. It gets its own mark as a flag and asks for a change
 * through the callback.
 */
interface ReplicaRowProps {
  replica: ReplicaSummary;
  isPendingDelete: boolean;
  isDisabled: boolean;
  onToggleDelete: () => void;
}

function ReplicaRow({ replica, isPendingDelete, isDisabled, onToggleDelete }: ReplicaRowProps) {
  const { regionName, status, statusPercentProgress: percent } = replica;
  const verb = isPendingDelete ? 'Keep' : 'Delete';
  // Adds the progress only if there is one: "CREATING, 40%", or else plain "CREATING". A pending
  // deletion hides this text in favour of its own.
  const currentStatus = percent ? `${status}, ${percent}%` : status;
  return (
    <ResourceRow
      name={regionName}
      kind="REPLICA"
      status={isPendingDelete ? 'WILL BE DELETED' : currentStatus}
      pending={isPendingDelete && 'delete'}
      facts={[
        ['Status', replica.statusDescription],
        ['Class', replica.tableClass],
        ['KMS key', replica.kmsMasterKeyId],
      ]}
      actions={
        <Button size="xs" aria-label={`${verb} replica ${regionName}`} isDisabled={isDisabled} onClick={onToggleDelete}>
          {verb}
        </Button>
      }
    />
  );
}
