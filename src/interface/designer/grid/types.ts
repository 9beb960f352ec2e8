import type { ReactNode } from 'react';
import type { DesignerIndex, DesignerRow } from '../model';
import type { ColumnWidths } from './columnWidths';

export type DesignerView = 'table' | 'attributes' | 'json' | 'models';

/** Decides which menu a cell has. */
export type ColumnRole = 'partition' | 'sort' | 'attribute';

/** From one edge to another, in pixels. */
export interface HorizontalPart {
  readonly left: number;
  readonly right: number;
}

export interface DesignerColumn {
  /** Unique in the grid: the keys of two indexes may share a name. */
  readonly key: string;
  /** What the cells edit; nothing in a column that is no attribute. */
  readonly attribute?: string;
  readonly role?: ColumnRole;
  /** In pixels. */
  readonly width: number;
  readonly header: ReactNode;
  /** `part` is what needs to be drawn of a wide cell, from its left edge. */
  readonly cell: (row: DesignerRow, position: number, part: HorizontalPart) => ReactNode;
}

export interface ColumnGroup {
  readonly key: string;
  readonly header: ReactNode;
  readonly columns: readonly DesignerColumn[];
}

/** What decides which columns there are. */
export interface ColumnsInput {
  readonly indexes: readonly DesignerIndex[];
  readonly entityTypeAttributeName: string;
  readonly view: DesignerView;
  readonly areOtherKeysVisible: boolean;
  readonly isAddingAttribute: boolean;
  readonly isEntityTypeAfterKeys: boolean;
  readonly excludedColumns: readonly string[];
  /** Those that are neither a key of an index nor the entity type. */
  readonly attributes: readonly string[];
  readonly widths: ColumnWidths;
  /** Of the column that holds all boxes of an item. */
  readonly boxesWidth: number;
  /** Characters of an item's JSON that are shown. */
  readonly jsonLength: number;
}

export interface PlacedColumn {
  readonly column: DesignerColumn;
  readonly left: number;
}

/** What the last secondary click in the grid hit. */
export type ContextMenuTarget =
  | { readonly kind: 'cell'; readonly rowId: string; readonly attribute: string; readonly role: ColumnRole }
  | { readonly kind: 'gsi'; readonly indexName: string };
