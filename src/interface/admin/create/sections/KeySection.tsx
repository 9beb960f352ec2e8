/*
 * Chooses between a simple and a composite primary key and edits the attributes that belong to it.
 * The key type and the attributes are separate parts of the table, and changes to either go to the
 * same onChange.
 */
import { RadioGroup, SectionCard } from '../../../ui';
import { KeyAttributeInput } from './KeyAttributeInput';
import type { SectionProps } from './SectionProps';

const KEY_TYPES = [
  { value: 'Simple', label: 'Simple', hint: 'A key composed of only one attribute.' },
  { value: 'Composite', label: 'Composite', hint: 'Partition key plus a sort key.' },
] as const;

export function KeySection({ table, onChange }: SectionProps) {
  // Both entries exist whatever the key type. Choosing Simple only hides the sort key: its name
  // and type stay in keySchema and return with Composite, so code that reads the table must look
  // at keyType before using the second entry.
  const [partitionKey, sortKey] = table.keySchema;
  return (
    <SectionCard kicker="Primary key" title="Partition and sort key">
      <div className="flex flex-col gap-4">
        <RadioGroup
          aria-label="Key type"
          orientation="horizontal"
          options={KEY_TYPES}
          value={table.keyType}
          onChange={keyType => onChange(before => ({ ...before, keyType }))}
        />
        <KeyAttributeInput
          label="Partition key"
          hint="The partition key is part of the table's primary key. It is a hash value that is used to retrieve items from your table and allocate data across hosts for scalability and availability."
          attribute={partitionKey}
          onChange={onChange}
        />
        {table.keyType === 'Composite' && (
          <KeyAttributeInput
            label="Sort key"
            placeholder="Sort Key Attribute"
            hint="You can use a sort key as the second part of a table's primary key. The sort key allows you to sort or search among all items sharing the same partition key."
            attribute={sortKey}
            onChange={onChange}
          />
        )}
      </div>
    </SectionCard>
  );
}
