export { DataSection, type DataSectionProps, type TableImports } from './data/DataSection';
export { StreamSafetyLimits, useFetchingOptions } from './data/fetchingOptions';
export { ItemEditor, type ItemEditorProps } from './editor/ItemEditor';
export { formatBytes } from './editor/text/formatBytes';
export { useUnsavedWarning } from './editor/useUnsavedWarning';
export { ItemEditorWindow } from './editor/window/ItemEditorWindow';
export { FilterBar } from './filters/FilterBar';
export { flattenJsonPaths, type JsonPathNode } from './paths/flattenJsonPaths';
export { ItemDiffModal } from './paths/views/ItemDiffModal';
export { ItemDiffView } from './paths/views/ItemDiffView';
export { PathCell, PathTable } from './paths/views/PathTable';
export { useShownRows } from './pending/rows/useShownRows';
export { UpdatesManagerHost } from './pending/UpdatesManagerHost';
export { matchKeyFilters } from './query/keyFilters';
export {
  type FilterOperator,
  isKeyConditionOperator,
  isListOperator,
  isRangeOperator,
  isSizeOperator,
  operatorsForType,
  operatorTakesValue,
} from './query/operators';
export { readRememberedParameters, rememberParameters } from './query/parameters/rememberedParameters';
export { applyTemplateParameters, templateParametersOf } from './query/parameters/templateParameters';
export { buildFetchParams, buildRawQueryFetchParams, buildSqlFetchParams } from './query/request/fetchParams';
export { checkFilterGroups } from './query/request/filterExpression';
export { TABLE_KEY, tableIndexes } from './query/request/tableIndexes';
export { type ExecuteQueryOptions, executeQuery } from './query/run/executeQuery';
export { refetchLastQuery } from './query/run/refetchLastQuery';
export { type BatchSummary, summarizeStatementBatch } from './query/run/statementBatch';
export {
  addFavorite,
  makeDefaultQuery,
  parametersOfFavorite,
  readFavorites,
  removeFavorite,
} from './query/saved/favorites';
export { type QueryHistoryEntry, readQueryHistory, recordQueryHistory } from './query/saved/queryHistory';
export { useQueryReplay } from './query/saved/useQueryReplay';
export { newFilterExpression } from './query/state/newFilterExpression';
export { QueryStateContext, QueryStateProvider } from './query/state/QueryStateContext';
export type { QueryAction } from './query/state/queryReducer';
export { rowSourceOf } from './rowSource';
export type * from './types';
