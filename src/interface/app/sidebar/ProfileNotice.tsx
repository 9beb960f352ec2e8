/*
 * Fills the place of a profile's tables with an explanation while its regions have nothing to
 * show. ProfileNotice first gives way to regions that have tables, an error or a load under way,
 * then chooses by the profile's status. Once the profile is usable, NoTables decides whether
 * excluded regions may be the reason, and offers the settings or a new table accordingly.
 */
import Database from 'lucide-react/icons/database';
import { partitionRegions } from '../../../shared/text/awsRegions';
import { type ProfileRecord, profileStatusOf, readExcludedRegions, TabsContext } from '../../state/tabs';
import { Button, EmptyState, Spinner } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { summarizeRegionList } from './errors/regionTexts';

export interface ProfileNoticeProps {
  /** Without the regions that the user excluded. Absent when it is not loaded. */
  profile: ProfileRecord | undefined;
  onAddTable: () => void;
  onSettings: () => void;
}

/** Says why a profile shows no tables, when its regions do not. What helps a profile stands beside the list. */
export function ProfileNotice({ profile, ...actions }: ProfileNoticeProps) {
  if (!profile) return null;
  const { name, regions } = profile;
  // A single such region is enough to hide the notice, as the list then has something to show
  // itself.
  if (regions.some(({ tables, error, pending, loading }) => tables.length > 0 || error || pending || loading))
    return null;
  const { status } = profileStatusOf(profile);
  switch (status) {
    case 'connecting':
      return (
        <div className="px-4 py-2 wrap-anywhere">
          <Spinner label={`Connecting to ${name}…`} />
        </div>
      );
    case 'signed-out':
      return <p className={lineLook}>Sign in to see the tables of {name}.</p>;
    case 'failed':
      return <p className={lineLook}>The tables of {name} appear here when it can be loaded.</p>;
    case 'ready':
    // A stale profile is treated like a ready one, since its regions are known and none of them
    // holds a table.
    case 'stale':
      return <NoTables profile={profile} {...actions} />;
  }
}

const lineLook = 'px-4 py-2 text-faint wrap-anywhere';

function NoTables({ profile, onAddTable, onSettings }: ProfileNoticeProps & { profile: ProfileRecord }) {
  const changed = useStoreSelector(TabsContext, state => state.excludedRegions);
  // A local endpoint has no regions to exclude, so the list stays empty and the notice offers a
  // new table instead.
  const possible = profile.localEndpoint ? [] : partitionRegions(profile.defaultRegion);
  // Excluded regions outside the profile's partition could not have held its tables, so they are
  // not named as a reason.
  const excluded = readExcludedRegions(changed).filter(name => possible.includes(name));
  if (excluded.length > 0) {
    return (
      <EmptyState
        size="sm"
        icon={Database}
        title="No DynamoDB tables in the searched regions"
        description={`You excluded ${summarizeRegionList(excluded).text}.`}
        actions={<SmallButton label="Settings" onClick={onSettings} />}
      />
    );
  }
  return (
    <EmptyState
      size="sm"
      icon={Database}
      title="This profile has no DynamoDB tables"
      actions={<SmallButton label="Add new table" onClick={onAddTable} />}
    />
  );
}

function SmallButton({ label, onClick }: { label: string; onClick: () => void }) {
  return (
    <Button size="xs" onClick={onClick}>
      {label}
    </Button>
  );
}
