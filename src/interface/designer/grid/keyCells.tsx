/*
 * Draws the cells of the selected index's keys, each a DesignerCell with buttons that add or
 * remove whole items. The edits go through store.edit to functions of the model. The type selector
 * is disabled in both kinds of cell.
 */
import Minus from 'lucide-react/icons/minus';
import Plus from 'lucide-react/icons/plus';
import { DesignerCell } from '../cells/DesignerCell';
import { shownText } from '../cells/shownText';
import { useDesigner } from '../DesignerContext';
import { addItem, cellOf, cellText, type DesignerRow, removePartition, removeRow } from '../model';
import { GridButton } from './GridButton';

interface KeyCellProps {
  row: DesignerRow;
  position: number;
  attribute: string;
}

/**
 * Both buttons pass on the cell of the partition key and not the row, so they act on the partition
 * as a whole. Without a cell there is no partition to name, and the buttons are left out.
 */
export function PartitionKeyCell({ row, position, attribute }: KeyCellProps) {
  const { store } = useDesigner();
  const cell = cellOf(row, attribute);
  return (
    <>
      <DesignerCell row={row} position={position} attribute={attribute} disableTypeSelector />
      {cell && (
        <>
          <GridButton
            id="add-partition-row"
            icon={Plus}
            label={`Add row in partition ${cellText(cell)}`}
            onClick={() => store.edit(model => addItem(model, cell))}
          />
          <GridButton
            icon={Minus}
            label={`Remove partition ${cellText(cell)}`}
            onClick={() => store.edit(model => removePartition(model, cell))}
          />
        </>
      )}
    </>
  );
}

/**
 * Removal goes by the id of the row, because other items can have the same sort key.
 */
export function SortKeyCell({ row, position, attribute }: KeyCellProps) {
  const { store } = useDesigner();
  const cell = cellOf(row, attribute);
  return (
    <>
      <DesignerCell row={row} position={position} attribute={attribute} disableTypeSelector isSortKey />
      {cell && (
        <GridButton
          id="remove-item"
          icon={Minus}
          label={`Remove item with ${attribute} = ${shownText(cell, row)}`}
          onClick={() => store.edit(model => removeRow(model, row.__id))}
        />
      )}
    </>
  );
}
