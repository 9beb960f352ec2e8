/*
 * Draws a capacity card for the table and one for each global index in the snapshot, with a note
 * on maximum throughput when maximums can be set. `shownCapacity` decides once which groups of
 * fields the cards show, from the mode the table has and the one it is to get. All cards share one
 * change handler, which merges their edits into the draft.
 */
import { useCallback } from 'react';
import type { ThroughputDraft } from '../../../../shared/protocol/tableSettings';
import { Callout } from '../../../ui';
import { ResourceCapacityCard, type ShownCapacity } from '../editors/ResourceCapacityCard';
import { type SettingsSectionProps, sectionOf } from './SectionProps';

/**
 * `billingMode` is here because `shownCapacity` reads it: switching the mode has to redraw the
 * cards.
 */
const MEMBERS = ['billingMode', 'table', 'globalSecondaryIndexes'] as const;

/** How much the table and each of its global indexes can take. */
export const ThroughputSection = sectionOf(MEMBERS, (props: SettingsSectionProps) => {
  const { snapshot, draft, isReadOnly, onEdit } = props;
  // Takes the draft as an argument of the updater instead of from the props, so the handler stays
  // the same function while the draft changes. No index name means the table. Indexes are replaced
  // in place, since the cards below pair draft and snapshot by position and rely on both having
  // the same order.
  const change = useCallback(
    (changes: ThroughputDraft, indexName?: string) =>
      onEdit(({ table, globalSecondaryIndexes }) =>
        indexName === undefined
          ? { table: { ...table, ...changes } }
          : {
              globalSecondaryIndexes: globalSecondaryIndexes.map(index =>
                index.indexName === indexName ? { ...index, ...changes } : index,
              ),
            },
      ),
    [onEdit],
  );
  const shown = shownCapacity({ snapshot, draft });
  const { quota } = snapshot;
  return (
    <>
      {shown.showMaximums && (
        <Callout>
          <strong className="font-semibold">
            Maximum throughput is a best-effort target, not a guaranteed hard ceiling.
          </strong>{' '}
          DynamoDB burst capacity can temporarily allow traffic above a configured maximum. Current read/write quota:{' '}
          {quota.read.toLocaleString()} / {quota.write.toLocaleString()} per second.
          {quota.warning && ` ${quota.warning}`}
        </Callout>
      )}
      <ResourceCapacityCard
        {...shown}
        resource={snapshot.table}
        draft={draft.table}
        isDisabled={isReadOnly}
        onChange={change}
      />
      {snapshot.globalSecondaryIndexes.map((index, position) => (
        <ResourceCapacityCard
          key={index.indexName}
          {...shown}
          resource={index}
          draft={draft.globalSecondaryIndexes[position]!}
          isDisabled={isReadOnly}
          onChange={change}
        />
      ))}
    </>
  );
});

/** Maximums are for tables that are and stay on-demand, capacity for those that will be provisioned. */
export function shownCapacity({ snapshot, draft }: Pick<SettingsSectionProps, 'snapshot' | 'draft'>): ShownCapacity {
  const { billingMode, features } = snapshot;
  // A draft without a mode keeps the table's. On-demand in the table with PROVISIONED in the draft
  // shows capacity and hides maximums; with no draft mode it is the other way round, provided that
  // maximums are available.
  const nextMode = draft.billingMode ?? billingMode;
  return {
    showCapacity: nextMode === 'PROVISIONED',
    showMaximums:
      billingMode === 'PAY_PER_REQUEST' && nextMode === billingMode && features.onDemandThroughput.available,
    showWarm: features.warmThroughput.available,
  };
}
