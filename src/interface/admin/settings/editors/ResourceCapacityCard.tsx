/*
 * Draws the card in which the throughput of a table or of one of its global indexes is edited. The
 * three show flags choose among groups of two fields that groupsOf builds from the resource, and
 * the card sets what the resource has now beside the value that the draft holds under the same
 * key. An edit leaves through onChange as a change of one key, with the name of the index, so the
 * draft stays with the caller and returns as a prop.
 */
import { memo } from 'react';
import type { IndexThroughput, ResourceThroughput, ThroughputDraft } from '../../../../shared/protocol/tableSettings';
import { SectionCard } from '../../../ui';
import { CapacityField } from './CapacityField';
import { ChangedMark, StatusBadge } from './pieces';

/** What a capacity card has room for; it depends on the capacity mode and on the endpoint. */
export interface ShownCapacity {
  showMaximums: boolean;
  showWarm: boolean;
  showCapacity: boolean;
}

export interface ResourceCapacityCardProps extends ShownCapacity {
  resource: ResourceThroughput | IndexThroughput;
  draft: ThroughputDraft;
  isDisabled: boolean;
  /** Should stay the same function: the card is drawn again when it is another. */
  onChange: (changes: ThroughputDraft, indexName?: string) => void;
}

/**
 * One number field. `key` is the place of its value in the draft, for reading and for the change
 * sent by onChange; keptMaximums is excluded because no field here edits it.
 */
interface Units {
  key: Exclude<keyof ThroughputDraft, 'keptMaximums'>;
  label: string;
  /** Follows the name of the resource. */
  name: string;
  /**
   * What the resource has now, undefined when it has no such value. It feeds the mark under the
   * field: a draft of 5 over undefined reads "was empty", and a draft equal to it shows no mark.
   */
  current: number | undefined;
}

interface Group {
  title: string;
  description: string;
  /**
   * Shared by both fields of the group; when absent, the prop is not passed to CapacityField at
   * all.
   */
  placeholder?: string;
  units: readonly Units[];
}

/** The throughput of the table or of one global index. */
export const ResourceCapacityCard = memo((props: ResourceCapacityCardProps) => {
  const { resource, draft, isDisabled, onChange, ...shown } = props;
  const groups = groupsOf(resource, shown);
  // With all three flags off there is nothing to edit, so the card disappears instead of showing
  // an empty frame.
  if (groups.length === 0) return null;
  // Only an index carries `indexName`. Undefined therefore stands for the table itself, in the
  // kicker and in the second argument of onChange, by which the caller knows whose draft to alter.
  const indexName = 'indexName' in resource ? resource.indexName : undefined;
  const title = indexName ?? 'Base table';
  return (
    <SectionCard
      kicker={indexName === undefined ? 'Table' : 'Global secondary index'}
      title={title}
      aside={<StatusBadge status={statusOf(resource)} />}
    >
      <div className="flex flex-col gap-2">
        {groups.map(group => (
          <div key={group.title} className="grid grid-cols-1 gap-x-6 gap-y-2 md:grid-cols-[1fr_1.4fr]">
            <div>
              <div className="font-medium text-normal">{group.title}</div>
              <p className="text-bar text-faint text-pretty">{group.description}</p>
            </div>
            <div className="grid grid-cols-2 items-end gap-3 self-start">
              {group.units.map(({ key, label, name, current }) => (
                <div key={key}>
                  <CapacityField
                    label={label}
                    name={`${title} ${name}`}
                    value={draft[key]}
                    {...(group.placeholder && { placeholder: group.placeholder })}
                    isDisabled={isDisabled}
                    onChange={value => onChange({ [key]: value }, indexName)}
                  />
                  {/* The line is there before it says anything, so that nothing moves. */}
                  <div className="h-4">
                    <ChangedMark was={draft[key] !== current && (current?.toLocaleString() ?? 'empty')} />
                  </div>
                </div>
              ))}
            </div>
          </div>
        ))}
      </div>
    </SectionCard>
  );
});

/**
 * Folds two states into the one text that the badge shows. The status of the resource goes first,
 * and that of its warm throughput is looked at only while the resource is ACTIVE: ACTIVE with a
 * warm status of UPDATING gives "WARM UPDATING", which StatusBadge tints as a warning.
 */
function statusOf({ status, warmThroughput }: ResourceThroughput): string {
  if (status !== 'ACTIVE') return status;
  // A warm throughput without a status counts as ACTIVE, so the badge does not end up as "WARM
  // undefined".
  const { status: warmStatus = 'ACTIVE' } = warmThroughput;
  return warmStatus === 'ACTIVE' ? 'ACTIVE' : `WARM ${warmStatus}`;
}

/**
 * Builds all three groups and then picks. The keys must match those of the draft, and the titles
 * must differ, because the card uses them as React keys.
 */
function groupsOf(resource: ResourceThroughput, { showCapacity, showMaximums, showWarm }: ShownCapacity): Group[] {
  const { provisionedThroughput: capacity, onDemandThroughput: maximum, warmThroughput: warm } = resource;
  const provisioned: Group = {
    title: 'Provisioned capacity',
    description:
      'Read and write capacity units reserved for this resource. Every GSI needs its own capacity in provisioned mode.',
    units: [
      {
        key: 'readCapacityUnits',
        label: 'Read capacity units',
        name: 'read capacity units',
        current: capacity.readCapacityUnits,
      },
      {
        key: 'writeCapacityUnits',
        label: 'Write capacity units',
        name: 'write capacity units',
        current: capacity.writeCapacityUnits,
      },
    ],
  };
  const maximums: Group = {
    title: 'Maximum on-demand throughput',
    description: 'Leave a field empty to remove its custom maximum.',
    placeholder: 'No custom maximum',
    units: [
      {
        key: 'maxReadRequestUnits',
        label: 'Max reads / second',
        name: 'maximum reads per second',
        current: maximum.maxReadRequestUnits,
      },
      {
        key: 'maxWriteRequestUnits',
        label: 'Max writes / second',
        name: 'maximum writes per second',
        current: maximum.maxWriteRequestUnits,
      },
    ],
  };
  const warmed: Group = {
    title: 'Warm throughput',
    description:
      'Instantly available capacity. AWS automatically grows it with usage; manual increases are paid pre-warming and cannot be decreased.',
    placeholder: 'Unavailable',
    units: [
      {
        key: 'warmReadUnitsPerSecond',
        label: 'Warm reads / second',
        name: 'warm reads per second',
        current: warm.readUnitsPerSecond,
      },
      {
        key: 'warmWriteUnitsPerSecond',
        label: 'Warm writes / second',
        name: 'warm writes per second',
        current: warm.writeUnitsPerSecond,
      },
    ],
  };
  // The order here is the order on the card. A flag that is off leaves `false` in its place, which
  // the filter drops: with only showMaximums and showWarm set, the result is the maximums followed
  // by the warm throughput.
  return [showCapacity && provisioned, showMaximums && maximums, showWarm && warmed].filter(group => group !== false);
}
