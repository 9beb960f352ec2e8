import type { ComponentType } from 'react';
import type { TableDialogProps } from '../../../state/dialogs';
import { lazyScreen } from '../../lazyScreen';
import type { TableAction } from './tableContextMenuItems';

/** The actions that need a dialog. With its dialog here, an action is in the menu of every table. */
export const tableDialogs: Partial<Record<TableAction, ComponentType<TableDialogProps>>> = {
  'generate-infra-code': lazyScreen(async () => (await import('../../../codegen')).InfrastructureCodeModal),
  'import-model': lazyScreen(async () => (await import('../../../designer')).InferTableModelModal),
  backups: lazyScreen(async () => (await import('../../../admin')).BackupsModal),
  truncate: lazyScreen(async () => (await import('../../../admin')).TruncateTableModal),
  delete: lazyScreen(async () => (await import('../../../admin')).DeleteTableModal),
};
