import type { DesignerRow, ModelStore } from '../model';

/** A cell that a menu is about. */
export interface CellTarget {
  readonly store: ModelStore;
  readonly row: DesignerRow;
  readonly attribute: string;
}
