// biome-ignore-all lint/a11y/useSemanticElements: a table element lays out every cell it has
// biome-ignore-all lint/a11y/useFocusableInteractive: only the types can be changed
import { IMPORT_COLUMN_TYPES, type ImportColumnType } from '../../../../shared/protocol/transfer';
import { NativeSelect } from '../../../ui';
import type { PreviewColumn } from './previewColumns';

/**
 * Both heights are in pixels. The grid adds them up to 62 for its sticky head and starts the rows
 * below that.
 */
export const TYPE_HEIGHT = 36;
/**
 * One line of 25 pixels in cellLook and its bottom border of 1. The grid spaces its rows by this
 * number without measuring them, so a change here needs the same change there.
 */
export const ROW_HEIGHT = 26;

interface CellProps {
  column: PreviewColumn;
  /** Where the column is, in pixels. */
  place: { left: number; width: number };
}

export interface ImportTypeCellProps extends CellProps {
  /** Counted from 1. */
  number: number;
  onChange: (type: ImportColumnType) => void;
  isReadOnly: boolean;
}

/**
 * Cells are placed absolutely since just those in view exist: none can rely on a neighbour to push
 * it into position.
 */
const cellLook = 'absolute truncate border-line border-r border-b px-2.5 leading-[25px]';

/** Gives the column a type. */
export function ImportTypeCell({ column, place, number, onChange, isReadOnly }: ImportTypeCellProps) {
  // Scrolls itself into view on focus, so that a select reached with the keyboard is not left half
  // hidden at the edge.
  return (
    <div
      role="cell"
      className="absolute top-0 flex items-center border-line border-r border-b px-1"
      style={{ ...place, height: TYPE_HEIGHT }}
      onFocus={event => event.currentTarget.scrollIntoView({ block: 'nearest', inline: 'nearest' })}
    >
      <NativeSelect
        aria-label={`Type of column ${number}`}
        size="xs"
        className="w-full"
        selectClassName="w-full"
        options={IMPORT_COLUMN_TYPES}
        value={column.type}
        onChange={onChange}
        isDisabled={isReadOnly}
      />
    </div>
  );
}

export function ImportHeaderCell({ column: { name }, place }: CellProps) {
  return (
    <div
      role="columnheader"
      title={name}
      className={`${cellLook} bg-sunken font-semibold`}
      style={{ ...place, top: TYPE_HEIGHT, height: ROW_HEIGHT }}
    >
      {name}
    </div>
  );
}

export interface ImportPreviewCellProps extends CellProps {
  rowIndex: number;
  /**
   * Already includes the head: 62 for the first row, 88 for the second.
   */
  top: number;
}

export function ImportPreviewCell({ column, place, rowIndex, top }: ImportPreviewCellProps) {
  // rowIndex counts through all preview rows, not just the drawn ones, and so fits the texts of
  // the column.
  const text = column.texts[rowIndex];
  // Values of an excluded column stay readable but struck through, which shows what will be left
  // out.
  const isLeft = column.type === 'exclude attribute';
  return (
    <div
      role="cell"
      title={text}
      className={isLeft ? `${cellLook} text-faint line-through` : cellLook}
      style={{ ...place, top, height: ROW_HEIGHT }}
    >
      {text}
    </div>
  );
}
