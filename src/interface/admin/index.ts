export { BackupsModal } from './backups/BackupsModal';
export { TableDetails, type TableDetailsProps } from './details/TableDetails';
export { ExportTableModal } from './export/ExportTableModal';
export { DeleteTableModal } from './removal/DeleteTableModal';
export { TruncateTableModal } from './removal/TruncateTableModal';
export { ScheduledExportsSection } from './schedule/ScheduledExportsSection';
export { SemanticSearchModal } from './semantic/SemanticSearchModal';
export { TableSettingsModal, type TableSettingsModalProps } from './settings/TableSettingsModal';
