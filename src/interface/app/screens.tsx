import type { ReactNode } from 'react';
import type { RegionRecord, TabRecord, TabSection } from '../state/tabs';
import { lazyScreen } from './lazyScreen';
import { newTablePrefill } from './tabs/newTablePrefill';

/*
 * Every screen that the frame draws but other folders build. Each loads when it is first needed.
 */

// Always the first one, which the user would only wait for longer.
export { ProfileLoadingScreen } from './profiles/loading/ProfileLoadingScreen';

export const NoUsableProfileScreen = lazyScreen(
  async () => (await import('./profiles/recovery/NoUsableProfileScreen')).NoUsableProfileScreen,
);
export const ProfileSelector = lazyScreen(async () => (await import('./profiles/ProfileSelector')).ProfileSelector);
export const ReloadProfileButton = lazyScreen(
  async () => (await import('./profiles/ReloadProfileButton')).ReloadProfileButton,
);
export const MfaModal = lazyScreen(async () => (await import('./profiles/MfaModal')).MfaModal);

const TableSelector = lazyScreen(async () => (await import('./sidebar')).TableSelector);
export const ProfileLoadErrorPanel = lazyScreen(async () => (await import('./sidebar')).ProfileLoadErrorPanel);

const FavoritesPanel = lazyScreen(async () => (await import('./queries')).FavoritesPanel);
const QueryHistoryPanel = lazyScreen(async () => (await import('./queries')).QueryHistoryPanel);

const DesignerSection = lazyScreen(async () => (await import('./tabs/DesignerSection')).DesignerSection);

const AICodegen = lazyScreen(async () => (await import('./ai/AICodegen')).AICodegen);

const OperationBuilder = lazyScreen(async () => (await import('../codegen')).loadOperationBuilder());

const SettingsSidebar = lazyScreen(async () => (await import('./settings')).SettingsSidebar);
const SettingsSection = lazyScreen(async () => (await import('./settings')).SettingsSection);

export const CommandPalette = lazyScreen(async () => (await import('./palette')).CommandPalette);

export const DataSection = lazyScreen(async () => (await import('../workspace')).DataSection);
export const QueryStateProvider = lazyScreen(async () => (await import('../workspace')).QueryStateProvider);

export const ItemEditorWindow = lazyScreen(async () => (await import('../workspace')).ItemEditorWindow);
export const UpdatesManagerHost = lazyScreen(async () => (await import('../workspace')).UpdatesManagerHost);

const CreateTableForm = lazyScreen(async () => (await import('../admin')).CreateTableForm);
export const TableDetails = lazyScreen(async () => (await import('../admin')).TableDetails);
export const ImportWizard = lazyScreen(async () => (await import('../admin')).ImportWizard);
export const ExportTableModal = lazyScreen(async () => (await import('../admin')).ExportTableModal);
const ImportsExportsPage = lazyScreen(async () => (await import('../admin')).ImportsExportsPage);
export const SemanticSearchModal = lazyScreen(async () => (await import('../admin')).SemanticSearchModal);
export const TableSettingsModal = lazyScreen(async () => (await import('../admin')).TableSettingsModal);

export interface SectionProps {
  tab: TabRecord;
  /** Of the tab's profile. */
  regions: RegionRecord[];
  /** Shows the table in the selected tab. */
  chooseTable: (tablePath: string) => void;
}

export interface SectionScreen {
  /** Stands beside the content. There is one in the window, which follows the selected tab. */
  sidePanel?: (props: SectionProps) => ReactNode;
  /** The side panel reads the query of its tab, so each tab has one of its own. */
  isPanelOfTab?: boolean;
  /** Takes the place of the table's items. */
  content?: (props: SectionProps) => ReactNode;
  /** The content is about the table of the tab. */
  needsTable?: boolean;
  /** What is typed into the content stays while the tab shows something else. */
  isKept?: boolean;
}

/** What each section of a tab shows. */
export const sectionScreens: Readonly<Record<TabSection, SectionScreen>> = {
  // The items of the table have the whole width.
  '': {},
  DATA: {
    sidePanel: ({ tab, chooseTable }) => (
      <TableSelector
        tabKey={tab.key}
        selectedTableKey={tab.tablePath}
        selectedProfile={tab.profileName}
        setCurrentlySelectedTable={chooseTable}
      />
    ),
  },
  FAVORITES: {
    sidePanel: ({ tab, regions }) => (
      <FavoritesPanel tabKey={tab.key} selectedProfile={tab.profileName} regions={regions} />
    ),
  },
  HISTORY: {
    // A query is run again in the filters of the tab.
    isPanelOfTab: true,
    sidePanel: ({ tab }) => <QueryHistoryPanel tab={tab} />,
  },
  BUILDER: {
    content: ({ tab }) => <OperationBuilder tab={tab} />,
    needsTable: true,
    isKept: true,
  },
  AI: {
    content: ({ tab }) => <AICodegen tab={tab} />,
    needsTable: true,
  },
  IMPORTEXPORT: {
    content: ({ tab, regions }) => <ImportsExportsPage tab={tab} regions={regions} />,
  },
  NEW_TABLE: {
    content: ({ tab }) => <CreateTableForm key="create" tab={tab} initialData={newTablePrefill.current} />,
  },
  IMPORT_TABLE: {
    content: ({ tab }) => <CreateTableForm key="import" tab={tab} isImport />,
  },
  DESIGNER: {
    content: ({ tab }) => <DesignerSection tabKey={tab.key} />,
  },
  SETTINGS: {
    sidePanel: ({ tab }) => <SettingsSidebar tab={tab} />,
    content: ({ tab }) => <SettingsSection tab={tab} />,
  },
};
