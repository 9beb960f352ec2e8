/*
 * Stacks everything that can fill a tab and decides by the hidden attribute, not by unmounting,
 * what is seen of the table's items and of the kept sections. An obstacle, such as a missing
 * session, goes before the content of the section, and that goes before the items. The panel is
 * memoized, so a tab in the background renders only when its own props or the state it reads
 * change.
 */
import { memo, type ReactNode, useState } from 'react';
import { openDialog } from '../../state/dialogs';
import { type TabSection, TabsContext } from '../../state/tabs';
import { useStoreSelector } from '../../utils/createReducerContext';
import type { UpdatesManager } from '../../workspace';
import {
  DataSection,
  NoUsableProfileScreen,
  QueryStateProvider,
  type SectionProps,
  SemanticSearchModal,
  sectionScreens,
  TableDetails,
} from '../screens';
import { NoTable } from './NoTable';
import { useTableExports } from './useTableExports';
import { useTableImports } from './useTableImports';

export interface TabPanelProps extends SectionProps {
  isSelected: boolean;
  updatesManager: UpdatesManager | undefined;
  isFilteringUIVisible: boolean;
  /** Stands before the content as long as the profile has no session. */
  authView: ReactNode;
  /** A side panel that belongs to this tab alone. */
  sidePanel: ReactNode;
}

/** One tab. Its table's items stay as they are, half-typed edits included, behind everything that takes their place. */
export const TabPanel = memo(function TabPanel({
  isSelected,
  updatesManager,
  isFilteringUIVisible,
  authView,
  sidePanel,
  ...section
}: TabPanelProps) {
  const { tab } = section;
  const hasProfiles = useStoreSelector(TabsContext, state => state.profiles.length > 0);
  const { content, needsTable = false, isKept = false } = sectionScreens[tab.activeSection];
  const [keptSections, setKeptSections] = useState<readonly TabSection[]>([]);
  // Setting state while rendering makes React start this component over at once. The check for the
  // section ends that after one round. The list only grows: a section is mounted on its first
  // visit and then stays.
  if (isKept && !keptSections.includes(tab.activeSection)) setKeptSections([...keptSections, tab.activeSection]);
  const tableExports = useTableExports(tab);
  const tableImports = useTableImports(tab);
  // A section without content of its own shows the items of the table, so it depends on one as
  // much as a section that asks for it.
  const isAboutTable = !content || needsTable;
  // The sign-in comes first. A missing profile only stands in the way of what is about a table, so
  // a section such as one with needsTable unset and its own content still opens.
  const obstacle = authView || (isAboutTable && !hasProfiles && <NoUsableProfileScreen />);
  const isCovered = Boolean(obstacle || content);
  // With needsTable set and no schema this is false, and NoTable takes the place. With no content
  // but a schema it is false too, yet NoTable stays away and the items are shown.
  const hasContent = content !== undefined && (!needsTable || tab.schema !== undefined);

  return (
    <div role="tabpanel" aria-label={tab.title} hidden={!isSelected} className="flex min-w-0 flex-1">
      <QueryStateProvider>
        {sidePanel}
        <main tabIndex={-1} className="flex min-w-0 flex-1 flex-col overflow-auto outline-none">
          {obstacle}
          {!obstacle && hasContent && !isKept && content(section)}
          {tab.schema &&
            keptSections.map(kept => (
              <div
                key={kept}
                hidden={Boolean(obstacle) || kept !== tab.activeSection}
                className="flex min-h-0 flex-1 flex-col"
              >
                {sectionScreens[kept].content?.(section)}
              </div>
            ))}
          {!obstacle && !hasContent && !tab.schema && <NoTable tab={tab} needsTable={needsTable} />}
          {tab.schema && updatesManager && (
            <div hidden={isCovered} className="flex min-h-0 flex-1 flex-col">
              <DataSection
                tab={tab}
                isShown={isSelected && !isCovered}
                updatesManager={updatesManager}
                isFilteringUIVisible={isFilteringUIVisible}
                details={<TableDetails tab={tab} schema={tab.schema} />}
                onFindSimilar={sourceItem =>
                  openDialog(control => (
                    <SemanticSearchModal {...control} tablePath={tab.tablePath} sourceItem={sourceItem} />
                  ))
                }
                tableExports={tableExports}
                tableImports={tableImports}
              />
            </div>
          )}
        </main>
      </QueryStateProvider>
    </div>
  );
});
