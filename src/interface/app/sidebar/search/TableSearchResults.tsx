/*
 * Shows the search results as one list box with a group for each profile, followed by the count of
 * matches left out and the state of region loading. The groups are flattened into rows for
 * `useRowKeys`, which tracks the active row and handles keys and clicks on the container. Rows
 * carry the table path in data attributes, through which the list and the table menu find them.
 */
import { memo, useLayoutEffect, useMemo, useRef } from 'react';
import { tablePathText } from '../../../../shared/text/tablePath';
import { Badge, classNames, ShortenedName } from '../../../ui';
import { rowLook, selectedLook } from '../rows/rowParts';
import { useRowKeys } from '../rows/useRowKeys';
import { RegionLoadStatus, type RegionLoadStatusProps } from './RegionLoadStatus';
import type { TableSearchGroup, TableSearchResult } from './searchTablesAcrossProfiles';

export interface TableSearchResultsProps extends Pick<TableSearchResult, 'groups' | 'more'> {
  /** What was searched for: a new text begins at the first result again. */
  searchText: string;
  selectedTableKey: string;
  onSelect: (tablePath: string, newTab: boolean) => void;
  loadStatus: RegionLoadStatusProps;
}

/** The tables that the search found, by profile. */
export function TableSearchResults(props: TableSearchResultsProps) {
  const { groups, more, searchText, loadStatus } = props;
  const scrollArea = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new text begins at the first result again
  useLayoutEffect(() => {
    // A layout effect runs before the browser paints, so new results are not seen at the old
    // scroll position.
    if (scrollArea.current) scrollArea.current.scrollTop = 0;
  }, [searchText]);

  return (
    <div ref={scrollArea} className="absolute inset-0 overflow-y-auto overscroll-contain pb-1.5">
      {groups.length > 0 ? <ResultList {...props} /> : <NothingFound isKnowingAll={isComplete(loadStatus)} />}
      {more > 0 && <p className="px-4 py-2 text-bar text-faint">{more} more… refine the search</p>}
      <RegionLoadStatus {...loadStatus} />
    </div>
  );
}

/**
 * While a region waits or loads, a table may exist that the search cannot see, so an empty result
 * is not final.
 */
function isComplete({ notLoaded, loading }: RegionLoadStatusProps): boolean {
  return notLoaded === 0 && loading === 0;
}

function NothingFound({ isKnowingAll }: { isKnowingAll: boolean }) {
  return (
    <p role="status" className="px-4 pt-3 pb-1 text-soft">
      {isKnowingAll ? 'No tables match across the loaded profiles.' : 'No tables match in the regions loaded so far.'}
    </p>
  );
}

function ResultList({ groups, searchText, selectedTableKey, onSelect }: TableSearchResultsProps) {
  // The rows must keep the order in which the groups are drawn, as the arrow keys move through
  // this flat list: groups of 2 and 3 tables give rows 0 to 4, and Down on row 1 enters the second
  // group.
  const rows = useMemo(
    () =>
      groups.flatMap(({ tables }) => tables.map(({ tablePath, tableName }) => ({ id: tablePath, text: tableName }))),
    [groups],
  );
  const { activeIndex, listProps } = useRowKeys({
    rows,
    subject: searchText,
    // The id of a row is its table path, so it can be passed on as it is.
    onChoose: ({ id }, inNewTab) => onSelect(id, inNewTab),
  });
  return (
    <div {...listProps} role="listbox" aria-label="Tables found">
      {groups.map(({ profile, color, tables }) => (
        // biome-ignore lint/a11y/useSemanticElements: a list of options has no fieldset
        <div key={profile} role="group" aria-label={profile}>
          <GroupHeader profile={profile} color={color} />
          {tables.map(({ tablePath, tableName, region, cached = false }) => (
            <TableSearchResultRow
              key={tablePath}
              {...{ profile, region, tableName, tablePath, cached }}
              isActive={tablePath === rows[activeIndex]?.id}
              isSelected={tablePath === selectedTableKey}
            />
          ))}
        </div>
      ))}
    </div>
  );
}

/**
 * The group already carries the profile as its label, so the header is hidden from assistive
 * technology. It sticks to the top while its rows scroll by.
 */
function GroupHeader({ profile, color }: Pick<TableSearchGroup, 'profile' | 'color'>) {
  return (
    <div aria-hidden className="sticky top-0 z-1 flex h-7 items-center gap-2 bg-panel px-4 font-semibold text-normal">
      <span className="size-2 shrink-0 rounded-full" style={{ background: color }} />
      <span className="flex min-w-0" title={profile}>
        <ShortenedName name={profile} />
      </span>
    </div>
  );
}

interface TableSearchResultRowProps {
  profile: string;
  region: string;
  tableName: string;
  tablePath: string;
  cached: boolean;
  isActive: boolean;
  isSelected: boolean;
}

/**
 * All props are strings or booleans, so `memo` can compare them by value. Moving the active row
 * then redraws just the row that was left and the one that was reached.
 */
const TableSearchResultRow = memo(function TableSearchResultRow(props: TableSearchResultRowProps) {
  const { region, tableName, tablePath, cached, isActive, isSelected } = props;
  // `data-row` and `tabIndex` are what `useRowKeys` relies on to find and focus a row;
  // `data-table-path` tells the context menu which table was clicked. Active and selected are
  // separate: the first follows the focus, the second marks the table with the selected key.
  return (
    <div
      data-row={tablePath}
      tabIndex={isActive ? 0 : -1}
      role="option"
      aria-selected={isSelected}
      data-table-path={tablePath}
      title={tablePathText(tablePath)}
      className={classNames(rowLook, 'relative mx-1.5 py-1 pr-2 pl-6.5', isSelected && selectedLook)}
    >
      <div className="flex items-center gap-2">
        <ShortenedName name={tableName} className="flex-1 text-normal" />
        {cached && <Badge size="sm">cached</Badge>}
      </div>
      <div className="truncate font-normal text-faint text-small">{region}</div>
    </div>
  );
});
