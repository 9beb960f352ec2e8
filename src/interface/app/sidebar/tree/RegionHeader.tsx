import RefreshCw from 'lucide-react/icons/refresh-cw';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import { memo, type ReactNode } from 'react';
import { safeErrorMessage } from '../../../platform/safeErrors';
import { type RegionRecord, relativeTime } from '../../../state/tabs';
import { Badge, classNames, IconButton, Spinner } from '../../../ui';
import { Chevron, RowNote } from '../rows/rowParts';
import { isNotListed, type RegionRow } from './treeRows';

export interface RegionHeaderProps {
  row: RegionRow;
  onRequestRegion: (region: string, force: boolean) => void;
}

/** Many regions have it at the same time; it gives way to their names. */
const quietBadge = 'block min-w-12 shrink-100 truncate font-medium normal-case leading-4 tracking-normal';

/** What the row of a region shows: its name, how its tables came to be known, and how many there are. */
export function RegionHeader({ row: { region, isExpanded, tableCount }, onRequestRegion }: RegionHeaderProps) {
  const isListed = !isNotListed(region);
  return (
    <>
      <Chevron isExpanded={isExpanded} />
      <span className={classNames('mr-auto min-w-0 truncate', isListed ? 'font-semibold text-normal' : 'text-faint')}>
        {region.name}
      </span>
      {region.stale && <TriangleAlert role="img" aria-label="Stale" className="size-3.5 shrink-0 text-warn" />}
      {region.cached && isListed && (
        <Badge size="sm" tone={region.stale ? 'warning' : 'neutral'} className={quietBadge}>
          cached, {ageOf(region)}
        </Badge>
      )}
      {isListed && (
        <RefreshButton name={region.name} isLoading={region.loading ?? false} onRequestRegion={onRequestRegion} />
      )}
      <RowNote>{noteOf(region, tableCount)}</RowNote>
    </>
  );
}

/** Explains the state of the region to whoever wonders. */
export function regionHint(region: RegionRecord): string | undefined {
  if (region.stale) return region.staleReason;
  if (region.error && isNotListed(region)) return `${safeErrorMessage(region.error)} Click to try again.`;
  if (isNotListed(region)) return 'Not loaded yet. Click to list the tables of this region.';
  if (region.disabled) return 'The account has not enabled this region. Enable it in AWS, then refresh it here.';
  if (region.cached) return `Tables from the cache (listed ${ageOf(region)}). Refreshing in the background.`;
  return undefined;
}

function ageOf({ listedAt }: RegionRecord): string {
  return relativeTime(listedAt) || 'earlier';
}

/** How many tables there are, or why nobody knows. */
function noteOf(region: RegionRecord, tableCount: number): ReactNode {
  if (isNotListed(region)) return region.error ? <span className="text-bad">failed</span> : 'not loaded';
  if (region.tables.length > 0) return tableCount;
  if (region.loading) return null;
  return region.disabled ? 'not enabled' : tableCount;
}

interface RefreshButtonProps extends Pick<RegionHeaderProps, 'onRequestRegion'> {
  /** Of the region. */
  name: string;
  isLoading: boolean;
}

/** Shows under the pointer, and when its row or itself has the keyboard. */
const RefreshButton = memo(function RefreshButton({ name, isLoading, onRequestRegion }: RefreshButtonProps) {
  return (
    <IconButton
      label={isLoading ? `Loading ${name}` : `Refresh tables of ${name}`}
      tooltip={isLoading ? 'Loading…' : 'Refresh this region'}
      size="xs"
      icon={isLoading ? <Spinner className="size-3" /> : <RefreshCw aria-hidden className="size-3" />}
      isDisabled={isLoading}
      className={classNames(
        'size-5 rounded-[4px] data-disabled:opacity-100',
        !isLoading && 'invisible group-focus-within:visible group-hover:visible',
      )}
      onClick={event => {
        event.stopPropagation();
        onRequestRegion(name, true);
      }}
    />
  );
});
