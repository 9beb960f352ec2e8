import ChevronDown from 'lucide-react/icons/chevron-down';
import Database from 'lucide-react/icons/database';
import Download from 'lucide-react/icons/download';
import History from 'lucide-react/icons/history';
import Plus from 'lucide-react/icons/plus';
import Table2 from 'lucide-react/icons/table-2';
import Upload from 'lucide-react/icons/upload';
import { memo, useContext, useMemo } from 'react';
import { countOf, formatCount } from '../../../../shared/text/countOf';
import { type TabRecord, TabsContext } from '../../../state/tabs';
import { Badge, Button, classNames, DropdownMenu, type Icon, type MenuEntry, SegmentedControl } from '../../../ui';
import { countChanges, isUndoable, useItemHistory } from '../../history/useItemHistory';
import { FetchControls } from './FetchControls';

interface DataFooterProps {
  tab: TabRecord;
  /** With new ones that wait to be saved. */
  rowCount: number;
  isEditing: boolean;
  onAddRow: () => void;
  onHistory: () => void;
  /** Ways to fill the table from elsewhere. */
  imports?: MenuEntry[] | undefined;
  /** Ways to save items to a file. */
  exports: MenuEntry[];
}

const TABLE_VIEWS = [
  { value: 'DATA', icon: Table2, 'aria-label': 'Data', label: <span className="@max-[720px]:hidden">Data</span> },
  {
    value: 'SCHEMA',
    icon: Database,
    'aria-label': 'Schema',
    label: <span className="@max-[720px]:hidden">Schema</span>,
  },
] as const;

/** The bar under the items, or under what there is to know of their table besides. */
export function DataFooter(props: DataFooterProps) {
  const { showData } = props.tab;
  return (
    <footer className="@container flex h-9 shrink-0 items-center gap-1.5 border-line border-t bg-panel px-2.5">
      <ViewSwitch showData={showData} />
      {showData && <ItemActions {...props} />}
    </footer>
  );
}

// What does not follow the items is not drawn again with every page of them.
const ViewSwitch = memo(function ViewSwitch({ showData }: { showData: boolean }) {
  const { dispatch } = useContext(TabsContext.storeContext);
  return (
    <SegmentedControl
      aria-label="Table view"
      size="xs"
      // Where nothing else fits, the menu of the table still leads to its schema.
      className={classNames(showData && '@max-[430px]:hidden')}
      options={TABLE_VIEWS}
      value={showData ? 'DATA' : 'SCHEMA'}
      onChange={view => dispatch({ type: 'SHOW_DATA', showData: view === 'DATA' })}
    />
  );
});

/** Where there is very little room, a button is only its first icon. */
const narrowLook = '@max-[540px]:px-1.5 @max-[540px]:[&>svg:not(:first-child)]:hidden';

function ItemActions({ tab, rowCount, isEditing, onAddRow, onHistory, imports, exports }: DataFooterProps) {
  return (
    <>
      <AddButton onClick={onAddRow} />
      {imports && <ActionMenu name="Import" icon={Upload} items={imports} />}
      <ActionMenu name="Export" icon={Download} items={exports} />
      <HistoryButton tablePath={tab.tablePath} onClick={onHistory} />
      <div className="ml-auto min-w-0">
        {(tab.stats || tab.isDataLoading) && <FetchControls {...{ tab, rowCount, isEditing }} />}
      </div>
    </>
  );
}

const AddButton = memo(function AddButton({ onClick }: { onClick: () => void }) {
  return (
    <Button size="xs" icon={Plus} aria-label="Add item" title="Add item" className={narrowLook} onClick={onClick}>
      <ButtonText>Item</ButtonText>
    </Button>
  );
});

const HistoryButton = memo(function HistoryButton({ tablePath, onClick }: { tablePath: string; onClick: () => void }) {
  const { entries } = useItemHistory(tablePath);
  const undoableCount = useMemo(() => countChanges(entries.filter(isUndoable)), [entries]);
  return (
    <Button
      size="xs"
      icon={History}
      aria-label="History"
      className={narrowLook}
      title={`${countOf(undoableCount, 'change')} can be undone`}
      onClick={onClick}
    >
      <ButtonText>History</ButtonText>
      {undoableCount > 0 && (
        <Badge size="sm" tone="accent" className="@max-[540px]:hidden">
          {formatCount(undoableCount)}
        </Badge>
      )}
    </Button>
  );
});

const ActionMenu = memo(function ActionMenu({ name, icon, items }: { name: string; icon: Icon; items: MenuEntry[] }) {
  return (
    <DropdownMenu aria-label={`${name} options`} placement="top start" items={items}>
      <Button size="xs" icon={icon} iconTrailing={ChevronDown} aria-label={name} title={name} className={narrowLook}>
        <ButtonText>{name}</ButtonText>
      </Button>
    </DropdownMenu>
  );
});

/** Gives way where there is little room. */
function ButtonText({ children }: { children: string }) {
  return <span className="@max-[1000px]:hidden">{children}</span>;
}
