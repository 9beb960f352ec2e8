import { type KeyboardEvent, type ReactNode, useMemo, useRef, useState } from 'react';
import type { RegionRecord } from '../../../state/tabs';
import { getSetting } from '../../../utils/SettingsProvider';
import { useRowKeys } from '../rows/useRowKeys';
import { useStateOf } from '../useStateOf';
import { TreeItem } from './TreeItem';
import { isNotListed, listTreeRows, type TreeRow } from './treeRows';
import { belongsToTree, useDrawnRegions } from './useDrawnRegions';
import { useOpenedRegions } from './useOpenedRegions';
import { ROW_HEIGHT, useRowsInView } from './useRowsInView';
import { useStartAtOpenRegion } from './useStartAtOpenRegion';

export interface RegionTreeProps {
  tabKey: string;
  profileName: string;
  /** The one that the profile itself names. */
  homeRegion: string;
  regions: RegionRecord[];
  filteredText: string;
  selectedTableKey: string;
  /** Paths of tables with writes that wait to be saved. */
  affectedTables: ReadonlySet<string>;
  onOpenTable: (tablePath: string, inNewTab: boolean) => void;
  onRequestRegion: (region: string, force: boolean) => void;
  /** Stands in the place of the rows when there are none. */
  notice: ReactNode;
  /** Scroll with the tree, above it and below it. */
  before: ReactNode;
  after: ReactNode;
}

const NO_GROUPS: ReadonlySet<string> = new Set();

/** The regions of a profile and their tables. Only the rows in view are drawn, however many there are. */
export function RegionTree(props: RegionTreeProps) {
  const { selectedTableKey, affectedTables, onOpenTable, onRequestRegion, notice, before, after } = props;
  const scrollArea = useRef<HTMLDivElement>(null);
  const [isPointerInside, setPointerInside] = useState(false);
  const [isFocusInside, setFocusInside] = useState(false);
  const { rows, isSettled, toggle } = useTreeRows(props, isPointerInside || isFocusInside);
  const { activeIndex, moveTo, listProps } = useRowKeys({ rows, subject: props.profileName, onChoose: choose });
  const { height, rowsInView } = useRowsInView({ scrollArea, rows, activeIndex });
  useStartAtOpenRegion({ scrollArea, rows, profileName: props.profileName });

  function choose(row: TreeRow, inNewTab: boolean): void {
    if (row.kind === 'table') onOpenTable(row.tablePath, inNewTab);
    else toggle(row);
    if (row.kind === 'region' && isNotListed(row.region)) onRequestRegion(row.region.name, false);
  }

  /** To the right a closed row opens and an open one leads to what it holds; to the left it is the other way round. */
  function onKeyDown(event: KeyboardEvent): void {
    const row = rows[activeIndex];
    const isSideways = event.key === 'ArrowRight' || event.key === 'ArrowLeft';
    if (!row || !isSideways || event.altKey || event.ctrlKey || event.metaKey) {
      listProps.onKeyDown(event);
      return;
    }
    event.preventDefault();
    const isExpanded = 'isExpanded' in row && row.isExpanded;
    if ('isExpanded' in row && isExpanded !== (event.key === 'ArrowRight')) choose(row, false);
    else if (event.key === 'ArrowRight') moveTo(isExpanded ? activeIndex + 1 : activeIndex);
    else moveTo(rows.findLastIndex(({ level }, index) => index < activeIndex && level < row.level));
  }

  return (
    <div
      ref={scrollArea}
      className="absolute inset-0 scroll-pb-9 overflow-y-auto overscroll-contain py-1.5"
      onPointerEnter={() => setPointerInside(true)}
      onPointerLeave={() => setPointerInside(false)}
    >
      {isSettled && notice}
      {before}
      <div
        {...listProps}
        role="tree"
        aria-label={`Tables of ${props.profileName}`}
        className="relative"
        style={{ height }}
        onKeyDown={onKeyDown}
        onFocus={event => {
          listProps.onFocus(event);
          setFocusInside(true);
        }}
        onBlur={({ currentTarget, relatedTarget }) => setFocusInside(currentTarget.contains(relatedTarget))}
      >
        {rowsInView.map(({ row, index }) => (
          <TreeItem
            key={row.id}
            row={row}
            top={index * ROW_HEIGHT}
            isActive={index === activeIndex}
            isSelected={row.id === selectedTableKey}
            isAffected={affectedTables.has(row.id)}
            onRequestRegion={onRequestRegion}
          />
        ))}
      </div>
      {after}
    </div>
  );
}

/** The rows of the tree, and a way to open and close the regions and groups among them. */
function useTreeRows(props: RegionTreeProps, isInUse: boolean) {
  const { tabKey, profileName, homeRegion, regions, filteredText } = props;
  const drawnRegions = useDrawnRegions({ profileName, homeRegion, regions, isInUse });
  const [openedRegions, toggleRegion] = useOpenedRegions(profileName, drawnRegions);
  const [collapsedGroups, setCollapsedGroups] = useStateOf(`${tabKey}#${profileName}`, () => NO_GROUPS);
  const groupByPrefix = getSetting('groupTablesByPrefix') === true;
  const rows = useMemo(
    () =>
      listTreeRows({
        profileName,
        regions: drawnRegions,
        openedRegions,
        filteredText,
        groupByPrefix,
        collapsedGroups,
      }),
    [profileName, drawnRegions, openedRegions, filteredText, groupByPrefix, collapsedGroups],
  );

  function toggle(row: TreeRow): void {
    // Asking for a region's tables opens it, but never closes it.
    if (row.kind === 'region' && !(isNotListed(row.region) && openedRegions.includes(row.id))) toggleRegion(row.id);
    if (row.kind !== 'group') return;
    const collapsed = new Set(collapsedGroups);
    if (!collapsed.delete(row.id)) collapsed.add(row.id);
    setCollapsedGroups(collapsed);
  }
  return { rows, isSettled: drawnRegions.every(region => belongsToTree(region, homeRegion)), toggle };
}
