import { useMemo, useState } from 'react';
import type { GridRows } from '../../../ui';
import { changeSelection, type SelectionKeys } from './changeSelection';

interface SelectedRow {
  identity: string;
  index: number;
}

export interface RowSelection {
  /** Their indexes, in the order in which they were selected. */
  selectedRows: readonly number[];
  toggleSelectedRow: (rowIndex: number, keys: SelectionKeys) => void;
  setSelectedRows: (rowIndexes: readonly number[]) => void;
  /** An item has got another key: it stays selected if it was. */
  followKey: (identity: string, newIdentity: string) => void;
}

/**
 * The selected rows. They stay selected wherever their items move, until these are no longer shown. While pages are on
 * their way, missing items may still come.
 */
export function useRowSelection(identities: GridRows<string>, isFetching = false): RowSelection {
  const [selected, setSelected] = useState<readonly SelectedRow[]>([]);
  const found = useMemo(() => findSelected(selected, identities), [selected, identities]);
  if (found.length < selected.length && !isFetching) setSelected(found);
  const selectedRows = useMemo(() => found.map(({ index }) => index), [found]);

  function setSelectedRows(rowIndexes: readonly number[]): void {
    setSelected(
      [...new Set(rowIndexes)].flatMap(index => {
        const identity = index < 0 ? undefined : identities.at(index);
        return identity === undefined ? [] : { identity, index };
      }),
    );
  }
  return {
    selectedRows,
    setSelectedRows,
    followKey: (identity, newIdentity) =>
      setSelected(selected.map(row => (row.identity === identity ? { ...row, identity: newIdentity } : row))),
    toggleSelectedRow: (rowIndex, keys) => setSelectedRows(changeSelection(selectedRows, rowIndex, keys)),
  };
}

function findSelected(selected: readonly SelectedRow[], identities: GridRows<string>): readonly SelectedRow[] {
  const isInPlace = ({ identity, index }: SelectedRow) => identities.at(index) === identity;
  if (selected.every(isInPlace)) return selected;
  const wanted = new Set(selected.map(({ identity }) => identity));
  const indexes = new Map<string, number>();
  for (let index = 0; index < identities.length && indexes.size < wanted.size; index++) {
    const identity = identities.at(index)!;
    if (wanted.has(identity) && !indexes.has(identity)) indexes.set(identity, index);
  }
  return selected.flatMap(({ identity }) => {
    const index = indexes.get(identity);
    return index === undefined ? [] : { identity, index };
  });
}
