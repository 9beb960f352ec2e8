/*
 * Edits one global secondary index of the table being created. The card owns no state: its own
 * fields go through changeIndex, which rewrites the matching entry in the table's gsis, while the
 * key fields hand their changes straight to the table. Which inputs appear depends on the
 * projection type and on the table's capacity mode.
 */
import Trash from 'lucide-react/icons/trash-2';
import { Heading, IconButton, Input, NativeSelect } from '../../../ui';
import type { NewIndex } from '../table/NewTable';
import { parseAttributeList, parseCapacityUnits } from '../table/parseTypedText';
import { KeyAttributeInput } from './KeyAttributeInput';
import { PLAIN_TEXT } from './plainText';
import type { SectionProps } from './SectionProps';

const PROJECTION_TYPES = ['ALL', 'KEYS_ONLY', 'INCLUDE'] as const;

export interface GlobalSecondaryIndexCardProps extends SectionProps {
  index: NewIndex;
  /** Counted from 1. */
  position: number;
}

export function GlobalSecondaryIndexCard({ index, position, table, onChange }: GlobalSecondaryIndexCardProps) {
  const { id, Projection, nonKeyAttributesText, ProvisionedThroughput: units } = index;
  // The pair always has two entries; an index without a sort key has one whose name is empty, so
  // both inputs can be shown without a check.
  const [partitionKey, sortKey] = index.KeySchema;
  // Finds the index by id in the table as it is when the change is applied, so the position may
  // have shifted since the render. Ids must be unique, or several indexes would change together.
  // The merge is shallow: nested values such as Projection and ProvisionedThroughput are replaced
  // whole, so callers must pass them complete.
  const changeIndex = (changes: Partial<NewIndex>) =>
    onChange(before => ({
      ...before,
      gsis: before.gsis.map(other => (other.id === id ? { ...other, ...changes } : other)),
    }));
  const remove = () => onChange(before => ({ ...before, gsis: before.gsis.filter(other => other.id !== id) }));
  // An empty or blank field stores undefined, which stands for the table's own units, and the
  // placeholder shows that number: with 10 units on the table it reads "Same as table (10)".
  // Because the value falls back with ?? and not ||, a stored 0 stays visible as 0.
  const unitsInput = (label: string, name: keyof typeof units, unitsOfTable: number) => (
    <Input
      label={label}
      placeholder={`Same as table (${unitsOfTable})`}
      value={String(units[name] ?? '')}
      onChange={text =>
        changeIndex({
          ProvisionedThroughput: { ...units, [name]: text.trim() ? parseCapacityUnits(text) : undefined },
        })
      }
      inputProps={{ ...PLAIN_TEXT, inputMode: 'numeric' }}
    />
  );

  // On a change of projection, the old one is spread in only for INCLUDE. Going from INCLUDE to
  // KEYS_ONLY spreads false, which adds nothing, so NonKeyAttributes does not stay behind on a
  // type that takes none.
  return (
    <fieldset
      aria-label={`Index ${position}`}
      className="grid grid-cols-2 items-start gap-3 rounded-field border border-line-strong bg-panel p-3"
    >
      <div className="col-span-2 flex items-center justify-between">
        <Heading as="h4">Index {position}</Heading>
        <IconButton
          icon={Trash}
          label={`Remove global secondary index ${id}`}
          tooltip="Remove index"
          onClick={remove}
        />
      </div>
      <Input
        label="Index name"
        placeholder="Index Name"
        value={index.IndexName}
        onChange={IndexName => changeIndex({ IndexName })}
        inputProps={PLAIN_TEXT}
      />
      <NativeSelect
        label="Projection"
        options={PROJECTION_TYPES}
        value={Projection.ProjectionType}
        onChange={ProjectionType =>
          changeIndex({ Projection: { ...(ProjectionType === 'INCLUDE' && Projection), ProjectionType } })
        }
      />
      <KeyAttributeInput
        label="Partition key"
        placeholder="Partition Key"
        attribute={partitionKey}
        onChange={onChange}
      />
      <KeyAttributeInput label="Sort key" placeholder="Sort Key" attribute={sortKey} onChange={onChange} />
      {Projection.ProjectionType === 'INCLUDE' && (
        <Input
          className="col-span-2"
          label="Projected attributes (comma separated)"
          placeholder="attribute1, attribute2"
          value={nonKeyAttributesText ?? Projection.NonKeyAttributes?.join(', ') ?? ''}
          onChange={text =>
            changeIndex({
              nonKeyAttributesText: text,
              Projection: { ...Projection, NonKeyAttributes: parseAttributeList(text) },
            })
          }
          inputProps={PLAIN_TEXT}
        />
      )}
      {table.capacityMode === 'Provisioned' && (
        <>
          {unitsInput('Index read capacity units', 'ReadCapacityUnits', table.readCapacityUnits)}
          {unitsInput('Index write capacity units', 'WriteCapacityUnits', table.writeCapacityUnits)}
        </>
      )}
    </fieldset>
  );
}
