/*
 * Shows one row for each element of an index's search schema, with a checkbox that adds or drops
 * an exact-match filter and, while it is ticked, fields for its type and value. The filters belong
 * to the parent: every edit builds a new list and hands it over through onChange, and nothing is
 * kept here.
 */
import type { VectorSearchFilter } from '../../../shared/protocol/tableTools';
import { Checkbox, Input, NativeSelect, SectionLabel } from '../../ui';
import type { SearchSchemaElement } from './vectorIndexes';

const TYPES = [
  { value: 'S', label: 'String' },
  { value: 'N', label: 'Number' },
  { value: 'B', label: 'Binary' },
  { value: 'BOOL', label: 'Boolean' },
] as const;

export interface FilterFieldsProps {
  schema: readonly SearchSchemaElement[];
  filters: readonly VectorSearchFilter[];
  /**
   * Receives the whole new list, not just the filter that was edited.
   */
  onChange: (filters: VectorSearchFilter[]) => void;
  isDisabled: boolean;
}

/** Narrows a search to items with certain values. */
export function FilterFields({ schema, filters, onChange, isDisabled }: FilterFieldsProps) {
  return (
    <fieldset className="flex flex-col gap-2 rounded-panel border border-line p-3">
      <SectionLabel as="legend" className="px-1">
        Search filters, exact match
      </SectionLabel>
      {schema.map(({ AttributeName: name = '', SearchSchemaElementType: kind }) => {
        // An edited filter is put behind the others, so the order of the list follows the latest
        // edit and not the schema. The rows stay in place because they are drawn from the schema
        // and look up their filter by name.
        const others = filters.filter(({ attribute }) => attribute !== name);
        const filter = filters.find(({ attribute }) => attribute === name);
        // The mark only changes the label and the types on offer; ticking the required filter is
        // still up to the user.
        const isPartition = kind === 'HASH';
        return (
          <div key={name} className="flex min-h-7 flex-wrap items-center gap-2">
            <Checkbox
              className="min-w-48"
              label={isPartition ? `${name} (partition, required)` : name}
              isSelected={filter !== undefined}
              isDisabled={isDisabled}
              onChange={isOn => onChange(isOn ? [...others, { attribute: name, type: 'S', value: '' }] : others)}
            />
            {filter && (
              <FilterValue
                filter={filter}
                isPartition={isPartition}
                isDisabled={isDisabled}
                onChange={changes => onChange([...others, { ...filter, ...changes }])}
              />
            )}
          </div>
        );
      })}
    </fieldset>
  );
}

interface FilterValueProps {
  filter: VectorSearchFilter;
  isPartition: boolean;
  isDisabled: boolean;
  /**
   * Takes only the members that change; the row lays them over the current filter, so the
   * attribute name survives.
   */
  onChange: (changes: Partial<VectorSearchFilter>) => void;
}

/**
 * Choosing another type also replaces the value, because a text typed for one type may mean
 * nothing for the next: Boolean starts at true, the others start empty. Boolean is not offered for
 * a partition attribute, as DynamoDB keys can only be strings, numbers or binary.
 */
function FilterValue({ filter: { attribute, type, value }, isPartition, isDisabled, onChange }: FilterValueProps) {
  const field = { 'aria-label': `Value for ${attribute}`, isDisabled, size: 'xs' } as const;
  return (
    <>
      <NativeSelect
        aria-label={`Type for ${attribute}`}
        size="xs"
        options={isPartition ? TYPES.filter(known => known.value !== 'BOOL') : TYPES}
        value={type}
        onChange={chosen => onChange({ type: chosen, value: chosen === 'BOOL' ? 'true' : '' })}
        isDisabled={isDisabled}
      />
      {type === 'BOOL' ? (
        <NativeSelect
          {...field}
          options={['true', 'false']}
          value={value}
          onChange={text => onChange({ value: text })}
        />
      ) : (
        <Input
          {...field}
          className="min-w-40 flex-1"
          placeholder={type === 'B' ? 'Base64 value' : 'Exact value'}
          value={value}
          onChange={text => onChange({ value: text })}
        />
      )}
    </>
  );
}
