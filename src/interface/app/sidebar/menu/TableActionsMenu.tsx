import { type MouseEvent, type ReactNode, useState } from 'react';
import { ContextMenu } from '../../../ui';
import { type TableMenuHandlers, tableContextMenuItems } from './tableContextMenuItems';

export interface TableActionsMenuProps {
  tabKey: string;
  handlers: TableMenuHandlers;
  /** The lists of tables. Whatever stands for a table there names its path in `data-table-path`. */
  children: ReactNode;
}

/** Gives every table inside a menu, which acts on the table that was clicked. */
export function TableActionsMenu({ tabKey, handlers, children }: TableActionsMenuProps) {
  const [tablePath, setTablePath] = useState('');
  const [isOpen, setOpen] = useState(false);
  function findTable({ target }: MouseEvent): void {
    const table = target instanceof Element ? target.closest<HTMLElement>('[data-table-path]') : null;
    setTablePath(table?.dataset.tablePath ?? '');
  }
  return (
    <ContextMenu
      aria-label={`Table actions (${tabKey})`}
      items={tableContextMenuItems(handlers, tablePath)}
      onOpenChange={setOpen}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the tables inside have roles of their own */}
      <div className="contents" data-menu-open={isOpen || undefined} onContextMenu={findTable}>
        {children}
      </div>
    </ContextMenu>
  );
}
