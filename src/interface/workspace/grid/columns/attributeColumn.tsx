import KeyRound from 'lucide-react/icons/key-round';
import type { AttributeDefinition } from '../../../../shared/protocol/tables';
import { displayValue, ownMember } from '../../../../shared/values';
import { isKnownWhole } from '../../wholeItems';
import { CellValue } from '../cells/CellValue';
import { editableTypeOf } from '../cells/cellEdit';
import { TtlBadgeCell } from '../cells/TtlBadgeCell';
import type { ItemColumn } from './ItemColumn';

const WIDTH = 220;

export interface AttributeColumnOptions {
  name: string;
  /** Of an attribute of the table's key. */
  keyDefinition: AttributeDefinition | undefined;
  isFrozen: boolean;
  /** The attribute says when the item expires. */
  isTimeToLive: boolean;
  isEditable: boolean;
  /** Otherwise only items that were written since show theirs. */
  isLoaded: boolean;
}

/** Shows one attribute of every item. */
export function attributeColumn(options: AttributeColumnOptions): ItemColumn {
  const { name, keyDefinition, isFrozen, isTimeToLive, isEditable, isLoaded } = options;
  return {
    key: name,
    name,
    path: [name],
    isAttribute: true,
    isEditable: isEditable && !isTimeToLive,
    keyDefinition,
    icon: keyDefinition && KeyRound,
    width: WIDTH,
    isFrozen,
    isSortable: true,
    renderCell(row) {
      const value = ownMember(row, name);
      if (isTimeToLive) return <TtlBadgeCell text={displayValue(value)} />;
      const canEdit = isEditable && editableTypeOf(value, keyDefinition) !== undefined;
      // As a component of its own it would double the number of them, of which a page has hundreds.
      return CellValue({
        value,
        editedName: canEdit ? name : undefined,
        isUnknown: value === undefined && !isLoaded && !isKnownWhole(row),
      });
    },
  };
}
