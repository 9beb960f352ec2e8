/*
 * Shows the path of the selected tab's table with its feature icons, and a dot for the connection
 * in front. The dot's state is stored nowhere: selectConnection derives it from the tab, its
 * profile and the list of reloading profiles.
 */
import { readMember } from '../../../shared/text/causes';
import { parseTablePath } from '../../../shared/text/tablePath';
import { getSelectedProfile, getSelectedTab, profileStatusOf, TabsContext, type TabsState } from '../../state/tabs';
import { useStoreSelector } from '../../utils/createReducerContext';
import { ConnectionDot, type ConnectionState } from './ConnectionDot';
import { TablePathBadges } from './TablePathBadges';
import { tableFeatures } from './tableFeatures';

/** Which table the selected tab shows, and whether it answers. The designer speaks of no table. */
export function StatusBlock() {
  const tablePath = useStoreSelector(TabsContext, state => getSelectedTab(state)?.tablePath ?? '');
  const schema = useStoreSelector(TabsContext, state => getSelectedTab(state)?.schema);
  const isDesigner = useStoreSelector(TabsContext, state => getSelectedTab(state)?.activeSection === 'DESIGNER');
  if (isDesigner) return null;
  // Without a table name the dot is left out, and TablePathBadges shows its text for no table.
  const { profileName, region, tableName } = parseTablePath(tablePath);
  return (
    <div className="@container flex min-w-0 flex-1 items-center gap-2.5 border-line border-l pl-3">
      {tableName && <TableConnection />}
      <TablePathBadges tablePath={[profileName, region, tableName]} {...tableFeatures(schema)} />
    </div>
  );
}

/** It changes with every request. The path beside it is not drawn again. */
function TableConnection() {
  return <ConnectionDot state={useStoreSelector(TabsContext, selectConnection)} />;
}

/**
 * The order of the checks is a ranking: a running request covers an old error, an error covers
 * staleness, and staleness covers success. A tab with data, an error and isDataLoading is busy,
 * and becomes failed if the error is still there when the loading ends.
 */
function selectConnection(state: TabsState): ConnectionState {
  const tab = getSelectedTab(state);
  if (!tab) return 'unchecked';
  const profile = getSelectedProfile(state);
  // Without a profile, ready lets the status checks pass, so the tab's own fields decide.
  const { status } = profile ? profileStatusOf(profile) : { status: 'ready' };
  const isBusy = tab.isSchemaLoading || tab.isDataLoading || state.reloadingProfileNames.includes(tab.profileName);
  if (isBusy || status === 'connecting') return 'busy';
  // Has to come before the failure check, which takes each status other than ready and stale for a
  // failure.
  if (status === 'signed-out') return 'unchecked';
  // Who refuses a filter has answered.
  const hasFailed = tab.error && readMember(tab.error, 'name') !== 'ValidationException';
  if (hasFailed || tab.schemaError || !['ready', 'stale'].includes(status)) return 'failed';
  if (tab.stale || status === 'stale') return 'outdated';
  return tab.data ? 'connected' : 'unchecked';
}
