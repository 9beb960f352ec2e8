/*
 * Draws a cell as a type picker followed by the value, with an editor that depends on the type.
 * The cell is looked up in the row at each render, and edits go to the store, which leads to a new
 * row. Because the component is memoized, cells whose props stay the same are not redrawn.
 * Templates and read-only cells are handled before the type is considered.
 */
import { memo } from 'react';
import { useDesigner } from '../DesignerContext';
import {
  attributeTypeInfo,
  COMPOSITE_STRING_TYPE,
  cellOf,
  type DesignerAttributeValue,
  type DesignerRow,
  summarizeCellValue,
  updateCell,
} from '../model';
import { AttributeTypePicker } from './AttributeTypePicker';
import { CellTextField } from './CellTextField';
import { hasContent } from './hasContent';
import { isNamedInTemplate } from './isNamedInTemplate';
import { shownText } from './shownText';

export interface DesignerCellProps {
  row: DesignerRow;
  /** In the grid, from the top. */
  position: number;
  attribute: string;
  /** The keys of an index are texts as a rule; their type follows from what other rows hold. */
  disableTypeSelector?: boolean;
  /** The cell only shows its value. */
  disableValueEditor?: boolean;
  isSortKey?: boolean;
}

/** Shows one attribute of an item and edits it in place. */
export const DesignerCell = memo(function DesignerCell(props: DesignerCellProps) {
  const { row, attribute, disableTypeSelector = false, disableValueEditor = false } = props;
  const cell = cellOf(row, attribute);
  // The mark for attributes that a template of this item uses is left off read-only cells. Those
  // get their text as a title instead, since it may be cut off.
  return (
    <span
      className="designer-value"
      data-referred={!disableValueEditor && isNamedInTemplate(row, attribute) ? '' : undefined}
      title={disableValueEditor ? shownText(cell, row) : undefined}
    >
      {hasContent(cell) && (
        <AttributeTypePicker
          cell={cell}
          rowId={row.__id}
          attribute={attribute}
          isDisabled={disableTypeSelector || disableValueEditor}
        />
      )}
      <CellValue {...props} cell={cell} />
    </span>
  );
});

/**
 * Picks the editor from the type's info. This check for read-only cells must come before the
 * switch, or they would get an editor after all.
 */
function CellValue({ cell, ...props }: DesignerCellProps & { cell: DesignerAttributeValue | undefined }) {
  const { row, attribute, disableValueEditor = false } = props;
  const info = cell?.template ? COMPOSITE_STRING_TYPE : attributeTypeInfo(cell?.type);
  if (disableValueEditor) return <span className="truncate px-1">{shownText(cell, row)}</span>;
  // NULL has no value to edit, so it is a plain label, and only the type picker can change it.
  // Whatever has no case of its own is edited as text, with a decimal keyboard for numbers.
  switch (info.editor) {
    case 'boolean':
      return <BooleanChoice rowId={row.__id} attribute={attribute} value={cell?.value} />;
    case 'null':
      return <span className="px-1 text-faint">NULL</span>;
    case 'json':
      return <JsonButton rowId={row.__id} attribute={attribute} cell={cell} description={info.description} />;
    default:
      return <CellTextField {...props} cell={cell} isNumber={info.type === 'number'} />;
  }
}

interface BooleanChoiceProps {
  rowId: string;
  attribute: string;
  value: unknown;
}

/**
 * Both true and the text 'true' show as TRUE. Anything else, a missing value included, shows as
 * FALSE.
 */
function BooleanChoice({ rowId, attribute, value }: BooleanChoiceProps) {
  const { store } = useDesigner();
  const choose = (choice: string) => {
    // Stores a real boolean, also where the old value was a text: 'TRUE' becomes true and 'FALSE'
    // becomes false.
    const cell = { type: 'boolean', value: choice === 'TRUE' };
    store.edit(model => updateCell(model, { rowId, attribute, cell }));
  };
  return (
    <select
      aria-label={`Value of ${attribute}`}
      value={value === true || value === 'true' ? 'TRUE' : 'FALSE'}
      onChange={event => choose(event.target.value)}
      className="designer-choice"
    >
      <option>TRUE</option>
      <option>FALSE</option>
    </select>
  );
}

interface JsonButtonProps {
  rowId: string;
  attribute: string;
  cell: DesignerAttributeValue | undefined;
  description: string;
}

/**
 * The editor itself is drawn by the screen, and this button only names its target. It passes the
 * row's id rather than the row, which is replaced when the item changes.
 */
function JsonButton({ rowId, attribute, cell, description }: JsonButtonProps) {
  const { openJsonEditor } = useDesigner();
  return (
    <button
      type="button"
      aria-label={`Edit ${description.toLowerCase()} attribute ${attribute}`}
      title={summarizeCellValue(cell, 400)}
      className="designer-json"
      onClick={() => openJsonEditor({ rowId, attribute })}
    >
      {summarizeCellValue(cell)}
    </button>
  );
}
