export { ProfileLoadErrorPanel, type ProfileLoadErrorPanelProps } from './errors/ProfileLoadErrorPanel';
export { isModifierClick } from './isModifierClick';
export { ListFilterBar, type ListFilterBarProps } from './ListFilterBar';
export { isProfileSearch, parseTableSearch } from './search/parseTableSearch';
export { searchTablesAcrossProfiles, type TableSearchResult } from './search/searchTablesAcrossProfiles';
export { TableSelector, type TableSelectorProps } from './TableSelector';
