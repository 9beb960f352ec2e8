import type { ReactNode } from 'react';
import { PanelFrame } from '../../../ui';

export interface PathTableColumn {
  title: string;
  /** Sets its width; the columns without one share what is left. */
  className?: string;
}

interface PathTableProps {
  'aria-label': string;
  columns: PathTableColumn[];
  /** Rows, made of `PathCell` and others. */
  children: ReactNode;
}

/** A table that scrolls in the room that is left, under a header that stays. */
export function PathTable({ 'aria-label': label, columns, children }: PathTableProps) {
  return (
    <PanelFrame className="min-h-0 flex-initial overflow-auto border-line">
      {/* Narrower, the columns without a width of their own would vanish. */}
      <table aria-label={label} className="w-full min-w-160 table-fixed border-separate border-spacing-0 text-normal">
        <thead className="sticky top-0 z-10 bg-panel">
          <tr>
            {columns.map(({ title, className }) => (
              <th
                key={title}
                className={`border-line border-b px-3 py-1.5 text-left font-semibold text-bar text-soft ${className ?? ''}`}
              >
                {title}
              </th>
            ))}
          </tr>
        </thead>
        <tbody className="[&>tr:not(:first-child)>td]:border-line [&>tr:not(:first-child)>td]:border-t">
          {children}
        </tbody>
      </table>
    </PanelFrame>
  );
}

/** Holds a path and what is said about it. */
export function PathCell({ path, children }: { path: string; children?: ReactNode }) {
  return (
    <td className="px-3 py-1 align-baseline">
      <div className="font-code text-bar wrap-anywhere">{path}</div>
      {children}
    </td>
  );
}
