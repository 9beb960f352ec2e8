export { ProfileLoadErrorPanel, type ProfileLoadErrorPanelProps } from './errors/ProfileLoadErrorPanel';
export { ListFilterBar, type ListFilterBarProps } from './ListFilterBar';
export { isProfileSearch, parseTableSearch } from './search/parseTableSearch';
export { searchTablesAcrossProfiles } from './search/searchTablesAcrossProfiles';
export { TableSelector, type TableSelectorProps } from './TableSelector';
