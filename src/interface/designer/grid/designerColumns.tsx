/*
 * Turns the indexes, the attributes and the chosen view into the ordered column groups of the
 * grid. The entity type gets a group of its own only when it follows the keys; otherwise it is the
 * first of the attribute columns in the table view. The last group depends on the view: a column
 * per attribute for 'table', one wide column for 'attributes' or 'json'. Cells are functions that
 * get their row when they are drawn, so the columns hold no row data.
 */
import Table2 from 'lucide-react/icons/table-2';
import { DesignerCell } from '../cells/DesignerCell';
import { selectedIndexOf } from '../model';
import { AttributeHeader, IndexHeaderButton, NewAttributeHeader } from './columnHeaders';
import { MIN_COLUMN_WIDTH } from './columnWidths';
import { indexColumns, keyColumns } from './keyColumns';
import { OtherAttributesCell, OtherAttributesJson } from './otherAttributes';
import type { ColumnGroup, ColumnsInput, DesignerColumn } from './types';

const NEW_COLUMN_WIDTH = 180;

/** The columns of the grid in their groups: the selected index first, which holds the partitions. */
export function designerColumns(input: ColumnsInput): ColumnGroup[] {
  const { indexes, entityTypeAttributeName, isEntityTypeAfterKeys, areOtherKeysVisible, view } = input;
  const selected = selectedIndexOf(input);
  // Compared by identity, not by name: selectedIndexOf has to return an object of this list, or
  // the selected index would show up again among the others.
  const others = areOtherKeysVisible ? indexes.filter(index => index !== selected) : [];
  const attributeColumns = columnsOfAttributes(input);
  // The last attribute column normally offers to add another. Without any, the entity type column
  // takes over; while a new attribute is being named, that column counts too, so the offer is not
  // made twice.
  const hasNoColumn = view === 'table' && attributeColumns.length === 0;
  // layOutColumns keeps the first group in view, so the keys must stay in front. An attributes
  // group without columns has width 0 and is dropped there.
  return [
    { key: 'keys', header: selected.name, columns: keyColumns(input) },
    ...(isEntityTypeAfterKeys
      ? [
          {
            key: 'entity-type',
            header: 'Entity Type',
            columns: [
              attributeColumn(input, entityTypeAttributeName, { isRemovable: false, canAddAttribute: hasNoColumn }),
            ],
          },
        ]
      : []),
    ...others.map(index => ({
      key: `index-${index.name}`,
      header: <IndexHeaderButton name={index.name} />,
      columns: indexColumns(input, index),
    })),
    { key: 'attributes', header: <AttributesHeader />, columns: attributeColumns },
  ];
}

function AttributesHeader() {
  return (
    <span className="flex items-center gap-1.5">
      <Table2 aria-hidden className="size-3.5" />
      Attributes
    </span>
  );
}

function columnsOfAttributes(input: ColumnsInput): DesignerColumn[] {
  const { view, isAddingAttribute } = input;
  return [
    ...(view === 'table' ? tableColumns(input) : []),
    ...(isAddingAttribute ? [newAttributeColumn] : []),
    ...(view === 'attributes' ? [boxesColumn(input)] : []),
    ...(view === 'json' ? [jsonColumn(input)] : []),
  ];
}

function tableColumns(input: ColumnsInput): DesignerColumn[] {
  const { attributes, excludedColumns, entityTypeAttributeName, isEntityTypeAfterKeys } = input;
  const names = isEntityTypeAfterKeys ? attributes : [entityTypeAttributeName, ...attributes];
  const shown = names.filter(name => !excludedColumns.includes(name));
  // Compared with the last shown name, not the last of all names, so hiding the final column moves
  // the add button to the one before it.
  return shown.map(name => attributeColumn(input, name, { isRemovable: true, canAddAttribute: name === shown.at(-1) }));
}

function attributeColumn(
  { widths }: ColumnsInput,
  name: string,
  options: { isRemovable: boolean; canAddAttribute: boolean },
): DesignerColumn {
  return {
    key: `attribute ${name}`,
    attribute: name,
    role: 'attribute',
    width: widths[name] ?? MIN_COLUMN_WIDTH,
    header: <AttributeHeader name={name} {...options} />,
    cell: (row, position) => <DesignerCell row={row} position={position} attribute={name} />,
  };
}

const newAttributeColumn: DesignerColumn = {
  key: 'new attribute',
  width: NEW_COLUMN_WIDTH,
  header: <NewAttributeHeader />,
  cell: () => null,
};

function boxesColumn({ attributes, widths, boxesWidth }: ColumnsInput): DesignerColumn {
  const names = new Set(attributes);
  return {
    key: 'other attributes',
    width: boxesWidth,
    header: 'Other Attributes',
    cell: (row, position, part) => (
      <OtherAttributesCell row={row} position={position} attributes={names} widths={widths} part={part} />
    ),
  };
}

/**
 * The width follows the text between two bounds: 100 characters give 100 * 7.6 + 60 = 820 pixels,
 * 40 would give 364 and become 400, and 400 would give 3100 and become 2400.
 */
function jsonColumn({ attributes, jsonLength }: ColumnsInput): DesignerColumn {
  return {
    key: 'other attributes',
    width: Math.max(400, Math.min(2400, jsonLength * 7.6 + 60)),
    header: 'Other Attributes',
    cell: row => <OtherAttributesJson row={row} attributes={attributes} limit={jsonLength} />,
  };
}
