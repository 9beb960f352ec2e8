/*
 * What a form section shows, and how it reports edits.
 */
import type { NewTable, TableChange } from '../table/NewTable';

export interface SectionProps {
  table: NewTable;
  onChange: (change: TableChange) => void;
}
