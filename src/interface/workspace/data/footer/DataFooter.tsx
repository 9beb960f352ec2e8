import ChevronDown from 'lucide-react/icons/chevron-down';
import Database from 'lucide-react/icons/database';
import Download from 'lucide-react/icons/download';
import History from 'lucide-react/icons/history';
import Plus from 'lucide-react/icons/plus';
import Table2 from 'lucide-react/icons/table-2';
import Upload from 'lucide-react/icons/upload';
import { useContext } from 'react';
import { countOf } from '../../../../shared/text/countOf';
import { type TabRecord, TabsContext } from '../../../state/tabs';
import { Badge, Button, classNames, DropdownMenu, type MenuEntry, SegmentedControl } from '../../../ui';
import { useItemHistory } from '../../history/useItemHistory';
import { FetchControls } from './FetchControls';

interface DataFooterProps {
  tab: TabRecord;
  isEditing: boolean;
  onAddRow: () => void;
  onHistory: () => void;
  /** Ways to fill the table from elsewhere. */
  imports?: MenuEntry[] | undefined;
  /** Ways to save items to a file. */
  exports: MenuEntry[];
}

const TABLE_VIEWS = [
  { value: 'DATA', icon: Table2, 'aria-label': 'Data', label: <span className="@max-[640px]:hidden">Data</span> },
  {
    value: 'SCHEMA',
    icon: Database,
    'aria-label': 'Schema',
    label: <span className="@max-[640px]:hidden">Schema</span>,
  },
] as const;

/** The bar under the items, or under what there is to know of their table besides. */
export function DataFooter(props: DataFooterProps) {
  const { dispatch } = useContext(TabsContext.storeContext);
  const { showData } = props.tab;
  return (
    <footer className="@container flex h-9 shrink-0 items-center gap-1.5 border-line border-t bg-panel px-2.5">
      <SegmentedControl
        aria-label="Table view"
        size="xs"
        // Where nothing else fits, the menu of the table still leads to its schema.
        className={classNames(showData && '@max-[420px]:hidden')}
        options={TABLE_VIEWS}
        value={showData ? 'DATA' : 'SCHEMA'}
        onChange={view => dispatch({ type: 'SHOW_DATA', showData: view === 'DATA' })}
      />
      {showData && <ItemActions {...props} />}
    </footer>
  );
}

/** Where there is very little room, a button is only its first icon. */
const narrowLook = '@max-[420px]:px-1.5 @max-[420px]:[&>svg:not(:first-child)]:hidden';

function ItemActions({ tab, isEditing, onAddRow, onHistory, imports, exports }: DataFooterProps) {
  const { undoableCount } = useItemHistory(tab.tablePath);
  return (
    <>
      <Button size="xs" icon={Plus} aria-label="Add item" title="Add item" className={narrowLook} onClick={onAddRow}>
        <ButtonText>Item</ButtonText>
      </Button>
      {imports && (
        <DropdownMenu aria-label="Import options" placement="top start" items={imports}>
          <Button
            size="xs"
            icon={Upload}
            iconTrailing={ChevronDown}
            aria-label="Import"
            title="Import"
            className={narrowLook}
          >
            <ButtonText>Import</ButtonText>
          </Button>
        </DropdownMenu>
      )}
      <DropdownMenu aria-label="Export options" placement="top start" items={exports}>
        <Button
          size="xs"
          icon={Download}
          iconTrailing={ChevronDown}
          aria-label="Export"
          title="Export"
          className={narrowLook}
        >
          <ButtonText>Export</ButtonText>
        </Button>
      </DropdownMenu>
      <Button
        size="xs"
        icon={History}
        aria-label="History"
        className={narrowLook}
        title={`${countOf(undoableCount, 'change')} can be undone`}
        onClick={onHistory}
      >
        <ButtonText>History</ButtonText>
        {undoableCount > 0 && (
          <Badge size="sm" tone="accent">
            {undoableCount}
          </Badge>
        )}
      </Button>
      <div className="ml-auto min-w-0">
        {(tab.stats || tab.isDataLoading) && <FetchControls tab={tab} isEditing={isEditing} />}
      </div>
    </>
  );
}

/** Gives way where there is little room. */
function ButtonText({ children }: { children: string }) {
  return <span className="@max-[1000px]:hidden">{children}</span>;
}
