export { BackupsModal } from './backups/BackupsModal';
export { TableDetails, type TableDetailsProps } from './details/TableDetails';
export { DeleteTableModal } from './removal/DeleteTableModal';
export { TruncateTableModal } from './removal/TruncateTableModal';
export { TableSettingsModal, type TableSettingsModalProps } from './settings/TableSettingsModal';
