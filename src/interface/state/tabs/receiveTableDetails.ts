import type {
  RequestFailure,
  TableDescription,
  TableDetails,
  TableDetailsResult,
} from '../../../shared/protocol/tables';
import { readDefaultQuery } from '../readDefaultQuery';
import { recordRecentTable } from '../recentTables';
import { changeTab, replaceTab } from './changes';
import { startFetch } from './fetching';
import { notifyReadFailure } from './notifyReadFailure';
import { defaultScanRequest, getSelectedTab, lastReadOf } from './selectors';
import type { InitialFilters, TableSchema, TabRecord, TabsState } from './types';

/**
 * Shows what the table is and starts to read it; rows that are there already stay as long as the table's key does. An
 * answer about a table that the tab has left changes nothing.
 */
export function receiveTableDetails(state: TabsState, result: TableDetailsResult): TabsState {
  const tab = getSelectedTab(state, result.key);
  if (!tab) return state;
  if (tab.schema && result.path === tab.tablePath) return receiveNewDescription(state, tab, tab.schema, result);
  recordRecentTable(result.path);
  const { error } = result;
  if (error) notifyReadFailure(error, 'Failed to fetch table schema', () => ({ type: 'SHOW_MODAL', data: error }));
  if (result.path !== tab.tablePath) return state;
  return error ? showSchemaFailure(state, tab, error) : replaceTab(state, describeTable(tab, result));
}

/** When the description cannot be had, the tab goes on with the one it has. */
function receiveNewDescription(
  state: TabsState,
  tab: TabRecord,
  known: TableSchema,
  result: TableDetailsResult,
): TabsState {
  if (result.error) return state;
  const { Table, TimeToLiveDescription, place } = result;
  // The rows are those of a table that was made anew since, or of another account.
  if (tableIdOf(Table) !== tableIdOf(known) || keyText(Table) !== keyText(known))
    return replaceTab(state, describeTable({ ...tab, lastParamsUsed: lastReadOf(tab) }, result));
  const TTLAttribute = TimeToLiveDescription ? TimeToLiveDescription.AttributeName : known.TTLAttribute;
  const schema = { ...Table, TTLAttribute };
  const isKnown = JSON.stringify(schema) === JSON.stringify(known);
  return changeTab(state, tab, { place, schema: isKnown ? known : schema });
}

/** Tells a table from others of its name: those of other accounts, and those that were there before or came after it. */
function tableIdOf({ TableId, CreationDateTime }: TableDescription): string | undefined {
  if (TableId) return TableId;
  return CreationDateTime && String(new Date(CreationDateTime).getTime());
}

function keyText({ KeySchema, AttributeDefinitions }: TableDescription): string {
  return JSON.stringify(
    KeySchema.map(
      ({ AttributeName }) => AttributeDefinitions.find(known => known.AttributeName === AttributeName) ?? AttributeName,
    ),
  );
}

function showSchemaFailure(state: TabsState, tab: TabRecord, error: RequestFailure): TabsState {
  return changeTab(state, tab, { isSchemaLoading: false, isDataLoading: false, schemaError: error });
}

function describeTable(
  tab: TabRecord,
  { Table, TimeToLiveDescription, place }: TableDetails & Pick<TabRecord, 'place'>,
): TabRecord {
  // Filters that were used for the table before are still there.
  const initialFiltersValue = tab.lastParamsUsed ? undefined : chooseInitialFilters(tab);
  const described: TabRecord = {
    ...tab,
    isSchemaLoading: false,
    schemaError: undefined,
    place,
    schema: { ...Table, TTLAttribute: TimeToLiveDescription?.AttributeName },
    data: null,
    rowsRequest: undefined,
    excludedColumns: [],
    initialFiltersValue,
  };
  // The filter bar runs the filters as soon as it has loaded them.
  if (initialFiltersValue) return { ...described, filteringType: initialFiltersValue.filteringType };
  return startFetch(described, tab.lastParamsUsed ?? defaultScanRequest(tab));
}

/** The filters that the tab was opened with, unless they were meant for another table; else the table's default query. */
function chooseInitialFilters({ tablePath, initialFiltersValue }: TabRecord): InitialFilters | undefined {
  const isForThisTable = (initialFiltersValue?.favoriteTablePath ?? tablePath) === tablePath;
  if (initialFiltersValue && isForThisTable) return initialFiltersValue;
  const { id, name, params } = readDefaultQuery(tablePath);
  return id ? { favoriteName: name, favoriteId: id, favoriteTablePath: tablePath, ...params } : undefined;
}
