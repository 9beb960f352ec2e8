/*
 * Holds the fixed list from which the sidebar makes its buttons, one for each entry and in the
 * same order. An entry ties a section of the tab to the words and the icon that stand for it.
 * Sections that are reached in other ways, such as NEW_TABLE and IMPORT_TABLE, have no entry.
 */
import ArrowDownUp from 'lucide-react/icons/arrow-down-up';
import Blocks from 'lucide-react/icons/blocks';
import History from 'lucide-react/icons/history';
import LayoutTemplate from 'lucide-react/icons/layout-template';
import Settings from 'lucide-react/icons/settings';
import Sparkles from 'lucide-react/icons/sparkles';
import Star from 'lucide-react/icons/star';
import Table2 from 'lucide-react/icons/table-2';
import type { TabSection } from '../../../state/tabs';
import type { Icon } from '../../../ui';

export interface SidebarSection {
  /**
   * Serves as the React key of the button and is compared with the active section, so no two
   * entries may share it.
   */
  section: TabSection;
  label: string;
  icon: Icon;
  /** Where it says more than the label. */
  tooltip?: string;
}

/** The sections that have a button of their own, in the order of the buttons. */
export const SIDEBAR_SECTIONS: readonly SidebarSection[] = [
  { section: 'DATA', label: 'Tables', icon: Table2 },
  { section: 'FAVORITES', label: 'Favorites', icon: Star },
  { section: 'HISTORY', label: 'History', icon: History },
  { section: 'BUILDER', label: 'Operation Builder', icon: Blocks },
  { section: 'IMPORTEXPORT', label: 'S3 Imports and Exports', icon: ArrowDownUp, tooltip: 'S3 Imports & Exports' },
  { section: 'AI', label: 'Sorvanta AI', icon: Sparkles, tooltip: 'New! Sorvanta AI' },
  { section: 'DESIGNER', label: 'Single-Table Designer', icon: LayoutTemplate },
  { section: 'SETTINGS', label: 'Settings', icon: Settings },
];
