import { DesignerCell } from '../cells/DesignerCell';
import { type DesignerIndex, selectedIndexOf } from '../model';
import { AttributeHeader, PartitionKeyHeader } from './columnHeaders';
import { MIN_COLUMN_WIDTH } from './columnWidths';
import { PartitionKeyCell, SortKeyCell } from './keyCells';
import type { ColumnsInput, DesignerColumn } from './types';

/** Room for the buttons in the cells of a key. */
const KEY_BUTTONS = 40;

/** Those of the selected index. The first one holds the partitions. */
export function keyColumns({ indexes, widths }: ColumnsInput): DesignerColumn[] {
  const selected = selectedIndexOf({ indexes });
  const { hash, sort } = selected;
  const partition: DesignerColumn = {
    key: 'partition',
    attribute: hash,
    role: 'partition',
    width: (widths[hash] ?? MIN_COLUMN_WIDTH) + KEY_BUTTONS,
    header: <PartitionKeyHeader name={hash} isOfTable={selected === indexes[0]} />,
    cell: (row, position) => <PartitionKeyCell row={row} position={position} attribute={hash} />,
  };
  if (!sort) return [partition];
  return [
    partition,
    {
      key: 'sort',
      attribute: sort,
      role: 'sort',
      width: (widths[sort] ?? MIN_COLUMN_WIDTH) + KEY_BUTTONS / 2,
      header: <span className="truncate">{sort}</span>,
      cell: (row, position) => <SortKeyCell row={row} position={position} attribute={sort} />,
    },
  ];
}

/** Those of another index, as far as the user has not hidden them. */
export function indexColumns(
  { widths, excludedColumns }: ColumnsInput,
  { name, hash, sort }: DesignerIndex,
): DesignerColumn[] {
  const keys = (sort && sort !== hash ? [hash, sort] : [hash]).filter(key => !excludedColumns.includes(key));
  if (keys.length === 0) return [hiddenKeysColumn(name)];
  return keys.map(key => ({
    key: `index ${name} ${key}`,
    attribute: key,
    role: 'attribute',
    width: widths[key] ?? MIN_COLUMN_WIDTH,
    header: <AttributeHeader name={key} isRemovable />,
    cell: (row, position) => <DesignerCell row={row} position={position} attribute={key} disableTypeSelector />,
  }));
}

/** Keeps the heading, by which the index is selected and deleted. */
function hiddenKeysColumn(indexName: string): DesignerColumn {
  return {
    key: `index ${indexName}`,
    width: MIN_COLUMN_WIDTH,
    header: <span className="text-faint">Hidden</span>,
    cell: () => null,
  };
}
