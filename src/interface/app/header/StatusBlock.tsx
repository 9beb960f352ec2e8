import { getSelectedTab, TabsContext, type TabsState } from '../../state/tabs';
import { useStoreSelector } from '../../utils/createReducerContext';
import { ConnectionDot, type ConnectionState } from './ConnectionDot';
import { TablePathBadges } from './TablePathBadges';
import { tableFeatures } from './tableFeatures';

/** Which table the selected tab shows, and whether it answers. The designer speaks of no table. */
export function StatusBlock() {
  const tablePath = useStoreSelector(TabsContext, state => getSelectedTab(state)?.tablePath ?? '');
  const schema = useStoreSelector(TabsContext, state => getSelectedTab(state)?.schema);
  const connection = useStoreSelector(TabsContext, selectConnection);
  const isDesigner = useStoreSelector(TabsContext, state => getSelectedTab(state)?.activeSection === 'DESIGNER');
  if (isDesigner) return null;
  const path = tablePath.split('#');
  return (
    <div className="flex min-w-0 items-center gap-2.5 border-line border-l pl-3">
      {path.length === 3 && <ConnectionDot state={connection} />}
      <TablePathBadges tablePath={path} {...tableFeatures(schema)} />
    </div>
  );
}

function selectConnection(state: TabsState): ConnectionState {
  const tab = getSelectedTab(state);
  const profile = state.profiles.find(({ name }) => name === tab?.profileName);
  if (!tab) return 'unchecked';
  if (tab.isSchemaLoading || tab.isDataLoading || state.reloadingProfileNames.includes(tab.profileName)) return 'busy';
  if (tab.error || tab.schemaError || tab.stale || profile?.stale) return 'failed';
  return tab.data ? 'connected' : 'unchecked';
}
