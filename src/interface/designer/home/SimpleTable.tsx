/*
 * Renders a plain table from two inputs: column definitions and rows. The same `columns` array
 * drives the heading row and each body row, so headings and cells stay in step. The component
 * holds no state and does no sorting, so rows appear in the order given, and an empty `rows`
 * leaves just the headings.
 */
import type { ReactNode } from 'react';
import { classNames } from '../../ui';

export interface SimpleColumn<Row> {
  readonly id: string;
  readonly header: string;
  /** For the heading and its cells. */
  readonly className?: string;
  readonly cell: (row: Row) => ReactNode;
}

interface SimpleTableProps<Row> {
  'aria-label': string;
  columns: readonly SimpleColumn<Row>[];
  rows: readonly Row[];
  /**
   * Must give a different string for each row, because React matches the rows by it between
   * renders.
   */
  rowKey: (row: Row) => string;
}

/** A short list with headings. */
export function SimpleTable<Row>({ columns, rows, rowKey, 'aria-label': label }: SimpleTableProps<Row>) {
  return (
    <table aria-label={label} className="w-full border-collapse text-left">
      <thead>
        <tr className="border-line border-b">
          {columns.map(({ id, header, className }) => (
            <th key={id} scope="col" className={classNames('px-3 py-1.5 font-medium text-bar text-faint', className)}>
              {header}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map(row => (
          <tr key={rowKey(row)} className="border-line border-b last:border-0">
            {columns.map(({ id, className, cell }) => (
              <td key={id} className={classNames('px-3 py-2', className)}>
                {cell(row)}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}
