/*
 * Draws one row for an index that exists and one for an index that is still to be created. Both
 * turn their data into label and text pairs for `ResourceRow` and share the texts for projection
 * and capacity. They hold no state: the parent owns the pending changes and gets a callback for
 * each click.
 */
import type { CapacityUnits, GsiDraft, IndexSnapshot } from '../../../../shared/protocol/tableSettings';
import { Button } from '../../../ui';
import { formatIndexSize, indexKeysText, projectionText } from './indexTexts';
import { ResourceRow } from './pieces';

/**
 * `onToggleDelete` decides whether there is a button. Without it the row says that the index
 * cannot be deleted, whatever `kind` is.
 */
export interface IndexRowProps {
  index: IndexSnapshot;
  kind: 'GSI' | 'LSI';
  isPendingDelete?: boolean;
  warning?: string | false;
  isDisabled: boolean;
  /** Local indexes stay as long as their table. */
  onToggleDelete?: () => void;
}

export function IndexRow({ index, kind, isPendingDelete = false, warning, isDisabled, onToggleDelete }: IndexRowProps) {
  const { indexName, itemCount, sizeBytes } = index;
  // Checks for `undefined`, not for falsy values, so an empty index still shows "0 items". A
  // missing figure becomes `false` and is filtered out.
  const size = [
    itemCount !== undefined && `${itemCount.toLocaleString()} items`,
    sizeBytes !== undefined && formatIndexSize(sizeBytes),
  ].filter(Boolean);
  // With an item count of 12 and no size this gives "12 items at the last count". With neither,
  // the fact has no value.
  const sizeText = size.length > 0 ? `${size.join(', ')} at the last count` : undefined;
  // One button does both: a second click takes the pending deletion back.
  const verb = isPendingDelete ? 'Keep' : 'Delete';
  return (
    <ResourceRow
      name={indexName}
      kind={kind}
      status={isPendingDelete ? 'WILL BE DELETED' : index.status}
      pending={isPendingDelete && 'delete'}
      facts={[
        ['Keys', indexKeysText(index)],
        ['Projection', projectionText(index.projection)],
        ['Capacity', capacityText(index.provisionedThroughput)],
        ['Size', sizeText],
      ]}
      warning={warning}
      actions={
        onToggleDelete ? (
          <Button size="xs" aria-label={`${verb} index ${indexName}`} isDisabled={isDisabled} onClick={onToggleDelete}>
            {verb}
          </Button>
        ) : (
          'Fixed at table creation; cannot be deleted'
        )
      }
    />
  );
}

export interface PendingIndexRowProps {
  draft: GsiDraft;
  isDisabled: boolean;
  onRemove: () => void;
}

/** An index that the next save creates. */
export function PendingIndexRow({ draft, isDisabled, onRemove }: PendingIndexRowProps) {
  const { indexName, partitionKey, sortKey, projection, provisionedThroughput } = draft;
  // A partition key `status` of type S with a sort key `createdAt` of type N reads "status (S,
  // PK), createdAt (N, SK)". Without a sort key the second entry is undefined and is filtered out
  // before joining.
  const keys = [`${partitionKey.name} (${partitionKey.type}, PK)`, sortKey && `${sortKey.name} (${sortKey.type}, SK)`];
  return (
    <ResourceRow
      name={indexName}
      kind="GSI"
      status="WILL BE CREATED"
      pending="create"
      facts={[
        ['Keys', keys.filter(Boolean).join(', ')],
        ['Projection', projectionText(projection)],
        ['Capacity', capacityText(provisionedThroughput)],
      ]}
      actions={
        <Button size="xs" aria-label={`Remove pending index ${indexName}`} isDisabled={isDisabled} onClick={onRemove}>
          Remove
        </Button>
      }
    />
  );
}

/**
 * No capacity gives no text at all, while a single missing number becomes a dash: 5 read units
 * alone read "5 RCU / – WCU". A 0 is kept as a number.
 */
function capacityText(capacity: CapacityUnits | undefined): string | undefined {
  return capacity && `${capacity.readCapacityUnits ?? '–'} RCU / ${capacity.writeCapacityUnits ?? '–'} WCU`;
}
