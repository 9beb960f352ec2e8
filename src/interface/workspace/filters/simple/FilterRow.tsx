/*
 * Lays out one filter as a line of fields. The row is the only source of what they show: an edit
 * builds a new row object and hands it to onChange, and nothing is kept here. Which fields appear
 * depends on the row, on its place among the others and on whether the table declares the
 * attribute's type.
 */
import X from 'lucide-react/icons/x';
import { memo } from 'react';
import { ComboBox, firstClick, IconButton, InputGroup, NativeSelect, typeOn } from '../../../ui';
import { isKeyRow } from '../../query/keyFilters';
import { hasPathSigns } from '../../query/request/attributePath';
import type { FilterAttributeType } from '../../types';
import { type FilterFieldProps, withName } from './changeFilterRow';
import { FilterGroupToggle } from './FilterGroupToggle';
import { OperatorField } from './OperatorField';
import { ValueFields, ValueTypeField } from './ValueFields';

/**
 * The component is memoized with a shallow comparison, so the parent has to keep the callbacks and
 * the untouched row objects identical between renders, or each row renders on every change.
 */
interface FilterRowProps extends FilterFieldProps {
  /** Names of attributes that the loaded items have. */
  knownNames: readonly string[];
  /** The filters of the key stand apart: "AND" and "OR" begin with the second of the others. */
  canCombine: boolean;
  /**
   * True when there are at least two filters that are not on a key; brackets around a single one
   * would join nothing.
   */
  canGroup: boolean;
  /** The table knows the type of its keys. */
  declaredType: FilterAttributeType | undefined;
  /** The user has just asked for the row. */
  isNew: boolean;
  /**
   * Takes the id, so one function can serve all rows instead of a new closure for each.
   */
  onRemove: (id: string) => void;
}

/** One condition. The fields cost more than a page of items, and do not follow it. */
export const FilterRow = memo(function FilterRow({
  row,
  knownNames,
  canCombine,
  canGroup,
  declaredType,
  isNew,
  onChange,
  onRemove,
}: FilterRowProps) {
  // A bracket that is already set stays visible even when canGroup is false. If two filters shrink
  // to one that still has groupStart, the user can see the "(" and release it; hidden, it would
  // leave the groups unbalanced with no way to mend them here.
  const hasBrackets = !isKeyRow(row) && (canGroup || row.groupStart || row.groupEnd);
  // A value of "5" without a name shows the warning; a row that is empty in both shows none, as
  // nothing has been typed that could get lost.
  const isWithoutName = row.attributeName === '' && row.attributeValue !== '';
  return (
    <fieldset aria-label={`Filter ${row.attributeName}`.trim()} className="flex min-w-0 items-center gap-1">
      {canCombine && (
        <NativeSelect
          aria-label="Combine with previous filter"
          title="How this filter combines with the one above"
          options={['AND', 'OR']}
          value={row.logicalEvaluation}
          onChange={logicalEvaluation => onChange({ ...row, logicalEvaluation })}
          size="xs"
          className="shrink-0"
        />
      )}
      {hasBrackets && (
        <FilterGroupToggle
          sign="("
          label="Start group"
          isPressed={row.groupStart ?? false}
          onToggle={groupStart => onChange({ ...row, groupStart })}
        />
      )}
      <InputGroup>
        <ComboBox
          aria-label="Attribute name"
          placeholder="Attribute name"
          options={knownNames}
          value={row.attributeName}
          onChange={name => onChange(withName(row, name, knownNames))}
          hideChevron
          attach="start"
          size="xs"
          frameClassName="w-36"
          inputProps={{ autoFocus: isNew }}
        />
        {!row.queryIndexName && hasPathSigns(row.attributeName) && (
          <NativeSelect
            aria-label="Attribute name interpretation"
            title="Treat the name as one literal attribute or as a nested document path"
            options={['Document path', 'Literal attribute']}
            value={row.attributePathMode ?? 'Document path'}
            onChange={attributePathMode => onChange({ ...row, attributePathMode })}
            onKeyDown={typeOn}
            attach="middle"
            size="xs"
          />
        )}
        <OperatorField row={row} type={declaredType ?? row.attributeType} onChange={onChange} />
        <ValueFields row={row} onChange={onChange} />
      </InputGroup>
      {!declaredType && <ValueTypeField row={row} onChange={onChange} />}
      {hasBrackets && (
        <FilterGroupToggle
          sign=")"
          label="End group"
          isPressed={row.groupEnd ?? false}
          onToggle={groupEnd => onChange({ ...row, groupEnd })}
        />
      )}
      {isWithoutName && (
        <span role="status" className="shrink-0 text-bar text-warn">
          Not applied: name the attribute
        </span>
      )}
      <IconButton
        icon={X}
        label="Remove filter"
        size="xs"
        onClick={firstClick(() => onRemove(row.id))}
        className="w-5 shrink-0"
      />
    </fieldset>
  );
});
