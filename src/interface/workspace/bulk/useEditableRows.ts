import { useState } from 'react';

export type EditableRows<Row extends { id: string }> = ReturnType<typeof useEditableRows<Row>>;

/** Rows that the user adds, changes and removes; each has an id. */
export function useEditableRows<Row extends { id: string }>(first: () => Row[]) {
  const [rows, setRows] = useState(first);
  return {
    rows,
    add: (row: Row) => setRows([...rows, row]),
    change: (changed: Row) => setRows(rows.map(row => (row.id === changed.id ? changed : row))),
    remove: (removed: Row) => setRows(rows.filter(({ id }) => id !== removed.id)),
  };
}
