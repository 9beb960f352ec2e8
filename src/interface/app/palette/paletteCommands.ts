/*
 * Builds the palette's command entries from the shared command table, joining each label there
 * with an icon from here and its shortcut. The list is made once, when the module loads, so labels
 * and shortcuts do not change afterwards. Whether a command has any use at the moment is not
 * recorded here; the palette asks that when it draws or runs an entry.
 */
import ArrowLeft from 'lucide-react/icons/arrow-left';
import ArrowRight from 'lucide-react/icons/arrow-right';
import BookmarkPlus from 'lucide-react/icons/bookmark-plus';
import ExternalLink from 'lucide-react/icons/external-link';
import FileJson from 'lucide-react/icons/file-json';
import FileSpreadsheet from 'lucide-react/icons/file-spreadsheet';
import GraduationCap from 'lucide-react/icons/graduation-cap';
import History from 'lucide-react/icons/history';
import LayoutTemplate from 'lucide-react/icons/layout-template';
import ListFilter from 'lucide-react/icons/list-filter';
import Moon from 'lucide-react/icons/moon';
import PanelLeft from 'lucide-react/icons/panel-left';
import Play from 'lucide-react/icons/play';
import Plus from 'lucide-react/icons/plus';
import RefreshCw from 'lucide-react/icons/refresh-cw';
import Save from 'lucide-react/icons/save';
import Settings from 'lucide-react/icons/settings';
import Star from 'lucide-react/icons/star';
import Table2 from 'lucide-react/icons/table-2';
import X from 'lucide-react/icons/x';
import { type PaletteCommand, UI_COMMANDS } from '../../../shared/protocol/commands';
import type { Icon } from '../../ui';
import { commandShortcut } from '../../utils/shortcuts';
import type { PaletteEntry } from './paletteEntries';

/**
 * The Record type demands an icon for every PaletteCommand, so a command added to that type
 * without one fails the type check.
 */
const icons: Readonly<Record<PaletteCommand, Icon>> = {
  'UI/NEW_TAB': Plus,
  'UI/CLOSE_TAB': X,
  'UI/PREV_TAB': ArrowLeft,
  'UI/NEXT_TAB': ArrowRight,
  'UI/NEW_TABLE': Table2,
  'UI/TABLES': PanelLeft,
  'UI/FILTER_TABLES': ListFilter,
  'UI/QUERY': Play,
  'UI/BOOKMARKS': Star,
  'UI/OPEN_BOOKMARK': BookmarkPlus,
  'UI/HISTORY': History,
  'UI/SETTINGS': Settings,
  'UI/DESIGNER': LayoutTemplate,
  'UI/TOGGLE_DARK_MODE': Moon,
  'UI/RUN_TUTORIAL': GraduationCap,
  'UI/OPEN_TABLE_IN_AWS': ExternalLink,
  'UI/SAVE_CHANGES': Save,
  'UI/RELOAD_PROFILE': RefreshCw,
  'UI/SAVE_AS/JSON': FileJson,
  'UI/SAVE_AS/CSV': FileSpreadsheet,
};

/** In the order of the command table. */
export const PALETTE_COMMANDS: readonly PaletteEntry[] = (Object.keys(UI_COMMANDS) as PaletteCommand[]).flatMap(
  command => {
    // A command without a palette label is left out. The cast of the keys checks nothing at run
    // time, so this test has to come before the icon is looked up.
    const { palette: label } = UI_COMMANDS[command];
    if (!label) return [];
    return [{ label, icon: icons[command], shortcut: commandShortcut(command), action: { type: 'command', command } }];
  },
);
