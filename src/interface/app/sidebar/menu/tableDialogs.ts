import type { ComponentType } from 'react';
import type { TableAction } from './tableContextMenuItems';

export interface TableDialogProps {
  tableName: string;
  tablePath: string;
  isVisible: boolean;
  onClose: () => void;
}

/** The actions that need a dialog. With its dialog here, an action is in the menu of every table. */
export const tableDialogs: Partial<Record<TableAction, ComponentType<TableDialogProps>>> = {};
