/*
 * Shows the type code of a cell in its colour, as plain text where it is disabled and otherwise as
 * a select. A choice goes through withType to get the changed cell, which is then put into the
 * store.
 */
import { useState } from 'react';
import type { AttributeType } from '../../../shared/values';
import { classNames, type PaletteColor } from '../../ui';
import { useDesigner } from '../DesignerContext';
import {
  attributeTypeInfo,
  attributeTypeOfCode,
  COMPOSITE_STRING_TYPE,
  DESIGNER_ATTRIBUTE_TYPES,
  type DesignerAttributeValue,
  updateCell,
} from '../model';
import { withType } from './withType';

/**
 * The record type demands a colour for every attribute type, so a new type does not compile until
 * it has one here.
 */
const colors: Record<AttributeType, PaletteColor> = {
  S: 'blue',
  N: 'orange',
  BOOL: 'pink',
  NULL: 'gray',
  M: 'purple',
  L: 'indigo',
  SS: 'sky',
  NS: 'warning',
  B: 'slate',
  BS: 'error',
};

interface AttributeTypePickerProps {
  cell: DesignerAttributeValue;
  rowId: string;
  attribute: string;
  isDisabled: boolean;
}

/** The small box before a value: says its type and changes it. */
export function AttributeTypePicker({ cell, rowId, attribute, isDisabled }: AttributeTypePickerProps) {
  const { store } = useDesigner();
  // Once the pointer or the focus has arrived this stays true, so the full list remains while the
  // picker is mounted.
  const [isNear, setNear] = useState(false);
  // A template decides before the stored type does: such a cell shows the composite entry and the
  // success colour even though its type is a string.
  const { code, description } = cell.template ? COMPOSITE_STRING_TYPE : attributeTypeInfo(cell.type);
  const title = `${description} ${cell.template ?? ''}`.trim();
  const look = classNames('ddb-type-picker', `palette-${cell.template ? 'success' : colors[code]}`);
  if (isDisabled) {
    return (
      <span className={look} title={title}>
        {code}
      </span>
    );
  }

  function choose(chosen: string): void {
    const changed = withType(cell, attributeTypeOfCode(chosen));
    // Getting the same object back means that nothing changed, and the model is left alone.
    if (changed !== cell) store.edit(model => updateCell(model, { rowId, attribute, cell: changed }));
  }

  return (
    <select
      aria-label={`Type of ${attribute}`}
      title={title}
      value={code}
      onChange={event => choose(event.target.value)}
      onPointerEnter={() => setNear(true)}
      onFocus={() => setNear(true)}
      className={look}
    >
      {/* With all choices that nobody opens, the grid could not keep up with the scroll bar. */}
      {(isNear ? DESIGNER_ATTRIBUTE_TYPES : [{ code, description }]).map(type => (
        <option key={type.code} value={type.code} title={type.description}>
          {type.code}
        </option>
      ))}
    </select>
  );
}
