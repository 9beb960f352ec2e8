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
import { isCommandAvailable } from '../../../shared/protocol/availableCommands';
import type { UiCommand } from '../../../shared/protocol/channels';
import type { Icon } from '../../ui';
import { formatShortcut } from './formatShortcut';
import type { PaletteEntry } from './paletteEntries';

/** The shortcuts are those of the application menu, which listens to them. */
const commands: [label: string, command: UiCommand, icon: Icon, shortcut?: string][] = [
  ['Open a new tab', 'UI/NEW_TAB', Plus, formatShortcut('T')],
  ['Close tab', 'UI/CLOSE_TAB', X, formatShortcut('W')],
  ['Previous tab', 'UI/PREV_TAB', ArrowLeft, formatShortcut('[', true)],
  ['Next tab', 'UI/NEXT_TAB', ArrowRight, formatShortcut(']', true)],
  ['Create table', 'UI/NEW_TABLE', Table2, formatShortcut('N')],
  ['Open table selector', 'UI/TABLES', PanelLeft, formatShortcut('B')],
  ['Filter tables', 'UI/FILTER_TABLES', ListFilter, formatShortcut('F', true)],
  ['Run scan or query again', 'UI/QUERY', Play, formatShortcut('R')],
  ['Favorites', 'UI/BOOKMARKS', Star],
  ['Bookmark current query', 'UI/OPEN_BOOKMARK', BookmarkPlus, formatShortcut('D')],
  ['History', 'UI/HISTORY', History, formatShortcut('Y')],
  ['Settings', 'UI/SETTINGS', Settings, formatShortcut(',')],
  ['Single-table designer', 'UI/DESIGNER', LayoutTemplate, formatShortcut('D', true)],
  ['Toggle dark mode', 'UI/TOGGLE_DARK_MODE', Moon],
  ['Run tutorial', 'UI/RUN_TUTORIAL', GraduationCap],
  ['Open current table in AWS Console', 'UI/OPEN_TABLE_IN_AWS', ExternalLink],
  ['Save changes', 'UI/SAVE_CHANGES', Save, formatShortcut('S')],
  ['Reload active profile', 'UI/RELOAD_PROFILE', RefreshCw],
  ['Export as JSON', 'UI/SAVE_AS/JSON', FileJson],
  ['Export as CSV', 'UI/SAVE_AS/CSV', FileSpreadsheet],
];

export const PALETTE_COMMANDS: readonly PaletteEntry[] = commands
  .filter(([, command]) => isCommandAvailable(command))
  .map(([label, command, icon, shortcut]) => ({ label, icon, shortcut, action: { type: 'command', command } }));
