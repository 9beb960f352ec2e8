import type { ReactNode } from 'react';
import { PanelFrame } from '../../ui';

interface ClauseTableProps {
  columns: readonly string[];
  /** Rows of a table. */
  children: ReactNode;
}

/** The frame of rows that the user composes; each ends with the button that removes it. */
export function ClauseTable({ columns, children }: ClauseTableProps) {
  return (
    <PanelFrame>
      <table className="w-full table-fixed text-left">
        <thead className="border-line border-b bg-panel text-faint text-small">
          <tr>
            {columns.map(name => (
              <th key={name} className={`px-2 py-1 font-semibold ${widths[name] ?? ''}`}>
                {name}
              </th>
            ))}
            <th className="w-9">
              <span className="sr-only">Remove</span>
            </th>
          </tr>
        </thead>
        <tbody className="divide-y divide-line *:*:px-1 *:*:py-1 *:*:align-top">{children}</tbody>
      </table>
    </PanelFrame>
  );
}

/** The others share what is left. */
const widths: Readonly<Record<string, string>> = { Action: 'w-26', Operator: 'w-42', Type: 'w-46' };
