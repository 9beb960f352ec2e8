/*
 * Prepares script output for a grid: the output is sorted, wrapped as shown rows, and given
 * identities on which the selection is built. Column names come from the output itself, not from
 * the table's schema.
 */
import { useMemo } from 'react';
import type { Item } from '../../../shared/values';
import { keyAttributeNames, type TabRecord } from '../../state/tabs';
import { useColumnSorting } from '../grid/rows/useColumnSorting';
import type { RowIdentities } from '../grid/rows/useRowIdentities';
import { useRowSelection } from '../grid/rows/useRowSelection';
import { ShownRows } from '../pending/rows/ShownRows';

/**
 * One shared array, since a new default on each render would make the memos below run again.
 */
const NO_ROWS: readonly Item[] = [];
const NO_NAMES: string[] = [];

/** What the grid needs to show the output of a script, whose rows may have any attributes, and the same ones twice. */
export function useTerminalRows({ schema, excludedColumns = NO_NAMES }: TabRecord, output: readonly Item[] = NO_ROWS) {
  const { sorted, ...sorting } = useColumnSorting(output);
  const rows = useMemo(() => new ShownRows(sorted), [sorted]);
  const identities = useMemo(() => identitiesOf(output, rows), [output, rows]);
  const selection = useRowSelection(identities);
  const attributeNames = useMemo(() => [...new Set(output.flatMap(Object.keys))], [output]);
  // Key attributes that no row has are excluded too: with keys pk and sk and rows holding only pk,
  // sk is added.
  const excludedAttributes = useMemo(
    () => [...excludedColumns, ...keyAttributeNames(schema).filter(name => !attributeNames.includes(name))],
    [excludedColumns, schema, attributeNames],
  );
  return { rows, identities, selection, attributeNames, excludedAttributes, ...sorting };
}

function identitiesOf(output: readonly Item[], rows: ShownRows): RowIdentities {
  // Numbered by place in the unsorted output and looked up by object, so a row keeps its identity
  // when the sorting changes, and equal rows that are separate objects stay apart.
  const positions = new Map(output.map((row, index) => [row, index]));
  const identify = (row: Item) => `output ${positions.get(row)}`;
  return {
    of: identify,
    length: rows.length,
    at(index) {
      const row = rows.at(index);
      return row && identify(row);
    },
  };
}
