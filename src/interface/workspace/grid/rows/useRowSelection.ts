import { useMemo, useState } from 'react';
import { followRow, isTwin } from '../../../ui';
import { changeSelection, type SelectionKeys } from './changeSelection';
import type { RowIdentities } from './useRowIdentities';

type Identities = Omit<RowIdentities, 'of'>;

interface SelectedRow {
  identity: string;
  index: number;
}

export interface RowSelection {
  /** Their indexes, in the order in which they were selected. */
  selectedRows: readonly number[];
  toggleSelectedRow: (rowIndex: number, keys: SelectionKeys) => void;
  setSelectedRows: (rowIndexes: readonly number[]) => void;
  /** The row gets another identity, and stays selected if it was. */
  renameRow: (rowIndex: number, identity: string) => void;
}

/**
 * The selected rows. They stay selected wherever their items move, until these are no longer shown. While pages are on
 * their way, missing items may still come.
 */
export function useRowSelection(identities: Identities, isFetching = false): RowSelection {
  const [selected, setSelected] = useState<readonly SelectedRow[]>([]);
  const [finder] = useState(() => new SelectionFinder());
  const found = useMemo(() => finder.find(selected, identities), [finder, selected, identities]);
  const isRenamed = found.some(({ identity }, position) => identity !== selected[position]?.identity);
  if (found.length < selected.length ? !isFetching : isRenamed) setSelected(found);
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
    renameRow: (rowIndex, identity) =>
      setSelected(found.map(row => (row.index === rowIndex ? { ...row, identity } : row))),
    toggleSelectedRow: (rowIndex, keys) => setSelectedRows(changeSelection(selectedRows, rowIndex, keys)),
  };
}

/** Finds the selected rows again and again. Where rows were only added, it looks at these alone. */
class SelectionFinder {
  #last: Identities = [];
  #selected: readonly SelectedRow[] = [];
  #identities: Identities = [];
  /** Where the selected rows stand, by their identities. */
  #indexes = new Map<string, number>();

  find(selected: readonly SelectedRow[], identities: Identities): readonly SelectedRow[] {
    const before = this.#last;
    this.#last = identities;
    // Where rows went, another one with the same identity may have come to the place.
    const hasFewer = identities.length < before.length;
    if (!hasFewer && selected.every(({ identity, index }) => identities.at(index) === identity)) return selected;
    const isContinued = selected === this.#selected && identities.continues?.(this.#identities);
    const wanted = new Set(selected.map(({ identity }) => identity));
    const indexes = isContinued ? this.#indexes : new Map<string, number>();
    let index = isContinued ? this.#identities.length : 0;
    for (; index < identities.length && indexes.size < wanted.size; index++) {
      const identity = identities.at(index)!;
      if (wanted.has(identity) && !indexes.has(identity)) indexes.set(identity, index);
    }
    this.#selected = selected;
    this.#identities = identities;
    this.#indexes = indexes;
    const [only] = selected;
    if (selected.length === 1 && only && indexes.size === 1 && !isContinued) {
      // A new item may wait with the key of a stored one: the same of them is meant as for the keyboard.
      const row = followRow({ rowIndex: only.index, rowKey: only.identity }, before, identities);
      return row?.rowKey === undefined ? [] : [{ identity: row.rowKey, index: row.rowIndex }];
    }
    return selected.flatMap(({ identity, index }) => {
      const found = indexes.get(identity);
      const isGone = found === undefined || isTwin({ rowIndex: index, rowKey: identity }, found, before, identities);
      return isGone ? [] : { identity, index: found };
    });
  }
}
