/*
 * Shows how two items differ, with a row for each compared path. The rows come from
 * `diffItemPaths` and get a readable path, then the search and the switch for unchanged rows
 * narrow them, and the first of what is left are drawn. The counts and the notice of identical
 * items rest on the changes before that narrowing, so a search does not alter them.
 */
import Equal from 'lucide-react/icons/equal';
import { useMemo, useState } from 'react';
import { formatJsonPath } from '../../../../shared/text/documentPath';
import type { Item } from '../../../../shared/values';
import { Badge, Callout, EmptyState, HelperText, type PaletteColor, Toggle } from '../../../ui';
import { type DiffKind, diffItemPaths, type ItemDiffRow } from '../diffItemPaths';
import { DiffValueCell } from './DiffValueCell';
import { PathSearch } from './PathSearch';
import { PathCell, PathTable } from './PathTable';
import { useFoundPaths } from './useFoundPaths';

/**
 * Limits the rows that are drawn, not those that are searched, so a path beyond the first 1,000
 * can still be found. The hint under the table spells this number out and has to change with it.
 */
const MAX_SHOWN = 1000;

/**
 * Unchanged rows have no tint, which leaves both of their cells plain.
 */
const kindLook: Record<DiffKind, { color: PaletteColor; tint?: string }> = {
  added: { color: 'success', tint: 'bg-good-tint' },
  removed: { color: 'error', tint: 'bg-bad-tint' },
  changed: { color: 'warning', tint: 'bg-warn-tint' },
  unchanged: { color: 'gray' },
};

export interface ItemDiffViewProps {
  before: Item | undefined;
  after: Item | undefined;
  beforeLabel?: string | undefined;
  afterLabel?: string | undefined;
  /** Only some attributes of the items are given. */
  isPartial?: boolean | undefined;
}

/** Two items beside each other, value by value. Fills the height that its parent gives it. */
export function ItemDiffView(props: ItemDiffViewProps) {
  const { before, after, beforeLabel = 'Before', afterLabel = 'After', isPartial = false } = props;
  // Typing and switching reuse the comparison. It runs again when either item is another object,
  // even one with equal content.
  const { rows, changes, truncated } = useMemo(() => comparePaths(before, after), [before, after]);
  const [isUnchangedShown, setUnchangedShown] = useState(false);
  const [search, setSearch] = useState('');
  // Keeps unchanged rows in, so that the hint below can tell a search that finds only unchanged
  // paths from one that finds nothing.
  const matching = useFoundPaths(rows, search);
  // With `total` changed and `address.city` unchanged, a search for "city" leaves one row in
  // `matching` and none here until unchanged rows are shown.
  const found = isUnchangedShown ? matching : matching.filter(({ kind }) => kind !== 'unchanged');

  return (
    <div className="flex min-h-0 flex-1 flex-col gap-3">
      <div className="flex items-center gap-2">
        {(['added', 'removed', 'changed'] as const).map(kind => (
          <Badge key={kind} color={kindLook[kind].color} className="normal-case tracking-normal">
            {`${changes.filter(row => row.kind === kind).length} ${kind}`}
          </Badge>
        ))}
        <Toggle label="Show unchanged" isSelected={isUnchangedShown} onChange={setUnchangedShown} className="ml-auto" />
      </div>
      <PathSearch
        aria-label="Find attribute in diff"
        placeholder="Find an attribute path…"
        value={search}
        onChange={setSearch}
      />
      {isPartial && (
        <Callout tone="warning">
          Only some attributes of these items were loaded. What is missing here may be in the table.
        </Callout>
      )}
      {truncated && (
        <Callout tone="warning">
          Showing the first 10,000 attribute comparisons. Counts describe this portion only.
        </Callout>
      )}
      {changes.length === 0 && !truncated && (
        <EmptyState
          icon={Equal}
          title={isPartial ? 'What was loaded of these items is identical' : 'These items are identical'}
          description="No attribute changes found, including nested maps and lists."
          size={isUnchangedShown ? 'sm' : 'md'}
        />
      )}
      {found.length > 0 && (
        <PathTable
          aria-label="Item differences"
          columns={[{ title: 'Attribute path', className: 'w-1/4' }, { title: beforeLabel }, { title: afterLabel }]}
        >
          {found.slice(0, MAX_SHOWN).map(row => (
            <DiffRow key={row.pathText} {...row} />
          ))}
        </PathTable>
      )}
      {changes.length > 0 && found.length === 0 && (
        <HelperText>
          {matching.length > 0
            ? 'Only unchanged attributes match your search. "Show unchanged" lists them.'
            : 'No attributes match your search.'}
        </HelperText>
      )}
      {found.length > MAX_SHOWN && (
        <HelperText>
          {`Showing 1,000 of ${found.length.toLocaleString('en-US')} paths. Search to narrow the comparison.`}
        </HelperText>
      )}
    </div>
  );
}

function comparePaths(before: Item | undefined, after: Item | undefined) {
  const { rows: differences, truncated } = diffItemPaths(before, after);
  // The path text is made once for each row, since the search, the row's key and its first cell
  // all need it.
  const rows = differences.map(row => ({ ...row, pathText: formatJsonPath(row.path) }));
  // When `truncated` is set, these are the changes of the compared portion only. An empty list
  // then does not prove that the items are equal, which is why the notice of identical items also
  // checks the flag.
  return { rows, changes: rows.filter(({ kind }) => kind !== 'unchanged'), truncated };
}

function DiffRow({ pathText, kind, before, after }: ItemDiffRow & { pathText: string }) {
  // The side that lacks the value stays plain: an added row is tinted under `after`, a removed one
  // under `before`, a changed one under both.
  const { color, tint } = kindLook[kind];
  return (
    <tr>
      <PathCell path={pathText}>
        <Badge color={color} size="sm" className="mt-1">
          {kind}
        </Badge>
      </PathCell>
      <DiffValueCell value={before} className={kind === 'added' ? undefined : tint} />
      <DiffValueCell value={after} className={kind === 'removed' ? undefined : tint} />
    </tr>
  );
}
