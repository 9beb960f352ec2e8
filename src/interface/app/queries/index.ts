export { FavoritesPanel } from './FavoritesPanel';
export { QueryHistoryPanel } from './QueryHistoryPanel';
