import Funnel from 'lucide-react/icons/funnel';
import { getSelectedTab, TabsContext, type TabsState } from '../../state/tabs';
import { DiscardQuestion, IconButton } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { areItemsInView } from '../root/commands/itemsInView';
import { isTabOpen } from '../tabs/authentication/isTabOpen';
import { focusRows } from '../tabs/focusSelectedTab';
import { useKeptKeyboard } from '../tabs/useKeptKeyboard';
import { ColumnChooser } from './ColumnChooser';
import { PendingChanges } from './PendingChanges';
import { TableSettingsButton } from './TableSettingsButton';
import { usePendingChanges } from './usePendingChanges';

export interface TableActionsProps {
  isFilteringUIVisible: boolean;
  setFilteringUIVisible: (isVisible: boolean) => void;
}

/** What can be done with the selected tab's table, at the right end of the header. */
export function TableActions({ isFilteringUIVisible, setFilteringUIVisible }: TableActionsProps) {
  const changes = usePendingChanges();
  const hasItems = useStoreSelector(TabsContext, showsItems);
  // "Save Changes" is gone once it has done its work.
  useKeptKeyboard(String(changes.count > 0), focusRows);
  return (
    <div className="ml-auto flex shrink-0 items-center gap-1.5">
      {changes.count > 0 && <PendingChanges {...changes} />}
      <DiscardQuestion {...changes.question} />
      {hasItems && (
        // Out of sight it keeps its place: whoever goes for it must not hit the button that discards all changes.
        <div className={changes.count > 0 ? 'invisible' : undefined}>
          <ColumnChooser />
        </div>
      )}
      {hasItems && (
        <IconButton
          icon={Funnel}
          label="Toggle filters"
          tooltip="Filter"
          tooltipPlacement="bottom"
          size="xs"
          isPressed={isFilteringUIVisible}
          onClick={() => setFilteringUIVisible(!isFilteringUIVisible)}
        />
      )}
      <TableSettingsButton />
    </div>
  );
}

/** Whether the selected tab shows the items of a table, and nothing in their place. */
function showsItems(state: TabsState): boolean {
  const tab = getSelectedTab(state);
  if (!tab?.tablePath || tab.schemaError || state.profiles.length === 0) return false;
  return isTabOpen(state) && areItemsInView(tab);
}
