/*
 * Edits the region and name of the new table. Each field replaces its own property on the table
 * passed to the change, so edits elsewhere in the form are kept.
 */
import { Input, SectionCard, Select } from '../../../ui';
import { PLAIN_TEXT } from './plainText';
import { CREATE_TABLE_REGIONS } from './regions';
import type { SectionProps } from './SectionProps';

export function TableSection({ table, onChange }: SectionProps) {
  // The name is stored just as typed; the hint tells the user the rule but does not enforce it.
  return (
    <SectionCard kicker="Table" title="Region and name">
      <div className="flex flex-col gap-4">
        <Select
          label="Region"
          isSearchable
          options={CREATE_TABLE_REGIONS}
          value={table.region}
          onChange={region => onChange(before => ({ ...before, region }))}
        />
        <Input
          label="Table name"
          hint="Must be between 3 and 255 characters long, containing only letters, numbers, underscores (_), hyphens (-), and periods (.)."
          value={table.tableName}
          onChange={tableName => onChange(before => ({ ...before, tableName }))}
          inputProps={PLAIN_TEXT}
        />
      </div>
    </SectionCard>
  );
}
