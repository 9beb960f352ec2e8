/*
 * Shows the attributes of an item that have no column of their own, either as a row of small boxes
 * or as one line of JSON. The boxes can be edited in place, and only those near the visible part
 * are drawn. After them comes a button that opens a field for a new attribute, which is written to
 * the store as an unfilled string. The JSON is a button that opens the editor for the row.
 */
import Plus from 'lucide-react/icons/plus';
import X from 'lucide-react/icons/x';
import { useState } from 'react';
import { notifyError } from '../../state/Notifications';
import { DesignerCell } from '../cells/DesignerCell';
import { hasContent } from '../cells/hasContent';
import { offerAttributeForAll } from '../cells/offers';
import { useDesigner } from '../DesignerContext';
import {
  cellOf,
  type DesignerRow,
  entityTypeOf,
  internalNameText,
  isInternalName,
  rowToItem,
  UNFILLED,
  updateCell,
} from '../model';
import { AttributeNameField } from './AttributeNameField';
import type { ColumnWidths } from './columnWidths';
import { GridButton } from './GridButton';
import { otherCellsOf } from './otherCellsOf';
import type { HorizontalPart } from './types';
import { visibleBoxes } from './visibleBoxes';

interface OtherAttributesCellProps {
  row: DesignerRow;
  position: number;
  attributes: ReadonlySet<string>;
  widths: ColumnWidths;
  part: HorizontalPart;
}

/** A small box for each attribute that the item has. */
export function OtherAttributesCell({ row, position, attributes, widths, part }: OtherAttributesCellProps) {
  // Set on focus and not cleared on blur, so the box that last had the focus stays drawn with its
  // neighbours, even when it is scrolled out of view.
  const [focused, setFocused] = useState<string>();
  const names = otherCellsOf(row, attributes).map(([name]) => name);
  // Boxes left out are replaced by empty room, which keeps the others in place. Two skipped boxes
  // of 128 pixels with a gap of 2 each give the next one a left margin of 260.
  const { boxes, rest } = visibleBoxes(names, { widths, part, focused });
  return (
    <>
      {boxes.map(({ name, room }) => (
        // biome-ignore lint/a11y/noStaticElementInteractions: it only hears where the focus is
        <div
          key={name}
          data-column={`attribute ${name}`}
          data-attribute={name}
          data-role="attribute"
          className="designer-box"
          style={{ width: widths[name], marginLeft: room }}
          onFocus={() => setFocused(name)}
        >
          <span className="truncate px-1 text-faint text-small" title={name}>
            {name}
          </span>
          <DesignerCell row={row} position={position} attribute={name} />
        </div>
      ))}
      <span className="shrink-0" style={{ width: rest }} />
      <AddAttributeToItem row={row} />
    </>
  );
}

function AddAttributeToItem({ row }: { row: DesignerRow }) {
  const { store } = useDesigner();
  // Undefined means that the field is closed; an empty string means that it is open with nothing
  // typed yet.
  const [name, setName] = useState<string>();
  if (name === undefined) {
    return <GridButton icon={Plus} label="Add attribute to this item" onClick={() => setName('')} />;
  }

  function finish(): void {
    const attribute = name?.trim() ?? '';
    // A name of fewer than two characters after trimming leaves the field open and changes
    // nothing.
    if (attribute.length < 2) return;
    // Closes the field before the checks below, so a refused name closes it as well.
    setName(undefined);
    if (isInternalName(attribute)) {
      notifyError(internalNameText(attribute));
      return;
    }
    // An attribute that already has content is left alone; going on would replace its value with
    // the unfilled one.
    if (hasContent(cellOf(row, attribute))) return;
    const cell = { type: 'string', value: UNFILLED };
    store.edit(model => updateCell(model, { rowId: row.__id, attribute, cell }));
    // Only an item with an entity type leads to the offer, since that is made for the attribute
    // and the type together.
    const entityType = entityTypeOf(row, store.model.entityTypeAttributeName);
    if (entityType) offerAttributeForAll(store, { attribute, entityType });
  }

  return (
    <span className="flex shrink-0 items-center gap-0.5">
      <AttributeNameField
        className="w-32"
        value={name}
        onChange={setName}
        onFinish={finish}
        onCancel={() => setName(undefined)}
      />
      <GridButton icon={X} label="Cancel adding an attribute" onClick={() => setName(undefined)} />
    </span>
  );
}

interface OtherAttributesJsonProps {
  row: DesignerRow;
  attributes: readonly string[];
  /** Characters that are shown. */
  limit: number;
}

export function OtherAttributesJson({ row, attributes, limit }: OtherAttributesJsonProps) {
  const { openJsonEditor } = useDesigner();
  // The whole item is turned into text first and cut afterwards. A cut text ends in "... }", so it
  // is five characters longer than the limit.
  const text = JSON.stringify(rowToItem(row, attributes));
  return (
    <button
      type="button"
      aria-label="Edit other attributes"
      className="designer-json"
      onClick={() => openJsonEditor({ rowId: row.__id })}
    >
      {text.length > limit ? `${text.slice(0, limit)}... }` : text}
    </button>
  );
}
