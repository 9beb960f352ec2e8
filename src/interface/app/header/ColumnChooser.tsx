/*
 * Reads the attribute names and the hidden ones from the selected tab and hands them to the
 * popover. A change there comes back as a complete new list of hidden names, which is dispatched
 * to the tabs store and returns through the selectors.
 */
import Columns3 from 'lucide-react/icons/columns-3';
import { useContext, useState } from 'react';
import { getSelectedTab, type TabRecord, TabsContext } from '../../state/tabs';
import { IconButton, Popover } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { ColumnVisibilityPopover } from './ColumnVisibilityPopover';

/**
 * Shared, so that a tab without lists gives the same array on each render and not a new one.
 */
const NO_NAMES: string[] = [];

/** The button that chooses the shown columns, when there is a choice. It keeps its place while the table loads. */
export function ColumnChooser() {
  const { dispatch } = useContext(TabsContext.storeContext);
  const attributesList = useStoreSelector(TabsContext, state => getSelectedTab(state)?.attributesList) ?? NO_NAMES;
  const excluded = useStoreSelector(TabsContext, state => getSelectedTab(state)?.excludedColumns) ?? NO_NAMES;
  const [isOpen, setOpen] = useState(false);
  const isLoading = useStoreSelector(TabsContext, state => isTableLoading(getSelectedTab(state)));
  // With 0 or 1 names there is nothing to choose and the button goes. During a load it stays, but
  // disabled until there are 2.
  if (attributesList.length < 2 && !isLoading) return null;
  return (
    <Popover
      aria-label="Columns"
      placement="bottom end"
      isOpen={isOpen}
      onOpenChange={setOpen}
      content={
        <ColumnVisibilityPopover
          attributesList={attributesList}
          excludedAttributes={excluded}
          setExcluded={excludedColumns => dispatch({ type: 'SET_EXCLUDED_COLUMNS', excludedColumns })}
        />
      }
    >
      <IconButton
        icon={Columns3}
        label="Choose visible columns"
        tooltip="Columns"
        tooltipPlacement="bottom"
        size="xs"
        isPressed={isOpen}
        isDisabled={attributesList.length < 2}
        className="data-disabled:opacity-100"
      />
    </Popover>
  );
}

/**
 * Either load is enough. Without a tab this is false.
 */
function isTableLoading(tab: TabRecord | undefined): boolean {
  return Boolean(tab?.isSchemaLoading || tab?.isDataLoading);
}
