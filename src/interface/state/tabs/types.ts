import type {
  ProfileDiscoveryDiagnostic,
  ProfileLoadErrorRecord,
  ProfileSummary,
  RegionSummary,
} from '../../../shared/protocol/connections';
import type {
  FetchParams,
  FetchStopReason,
  PageOfItems,
  PagingKey,
  RequestFailure,
  StatementBatchResult,
  TableDescription,
} from '../../../shared/protocol/tables';
import type { Item } from '../../../shared/values';
import type { SettingsSection } from '../settingsSections';
import type { ItemList } from './ItemList';

export interface TabsState {
  /** In the order of their creation; never empty. */
  tabs: TabRecord[];
  selectedTabKey: string;
  profiles: ProfileRecord[];
  isProfilesLoading: boolean;
  isDarkModeEnabled: boolean;
  reloadingProfileNames: string[];
  /** Why the last reload of a profile failed, by the profile's name. */
  profileReloadErrors: Record<string, string>;
  /** Absent until they were changed in this window. */
  excludedRegions?: string[] | undefined;
  /** Why no usable profile was found. */
  profileDiscoveryDiagnostic?: ProfileDiscoveryDiagnostic | undefined;
}

/** Ask `profileStatusOf` how the profile is doing: no single field tells. */
export interface ProfileRecord extends ProfileSummary {
  regions: RegionRecord[];
  /** The user has begun to sign in, and the backend has not said yet how that ended. */
  isSigningIn?: boolean | undefined;
}

export interface RegionRecord extends RegionSummary {
  /** Its tables were asked for and have not come yet. */
  loading?: boolean | undefined;
}

/** Empty for none. */
export type TabSection =
  | 'DATA'
  | 'FAVORITES'
  | 'HISTORY'
  | 'BUILDER'
  | 'AI'
  | 'IMPORTEXPORT'
  | 'DESIGNER'
  | 'SETTINGS'
  | 'NEW_TABLE'
  | 'IMPORT_TABLE'
  | '';

export type FilteringType = 'SIMPLE' | 'QUERY' | 'SQL';

/** What belongs to the tab itself, whichever table it shows. */
export interface TabFrame {
  /** Also the `key` of the tab's requests and results. */
  key: string;
  profileName: string;
  /** Milliseconds since 1970. */
  createdAt: number;
  activeSection: TabSection;
  settingsSection: SettingsSection;
  /** Whether the data section shows the items of a table, or else what there is to know of it besides. */
  showData: boolean;
  /** Asks the user for a code. */
  mfaDetails?: MfaDetails | undefined;
  /** The tables that the tab has shown before, by their paths. */
  earlierTables?: { readonly [tablePath: string]: EarlierTable } | undefined;
}

/** How a table was read before the tab left it: that is how it comes back. */
export type EarlierTable = Pick<TabRecord, 'filteringType' | 'lastParamsUsed'>;

/** A tab with its table. All but the fields of `TabFrame` begins anew when the tab shows another table. */
export interface TabRecord extends TabFrame {
  title: string;
  /** Empty when no table is chosen. */
  tablePath: string;

  isSchemaLoading: boolean;
  /** The table path whose region must list its tables before the schema can be loaded. */
  awaitingRegion?: string | undefined;
  schema?: TableSchema | undefined;
  schemaError?: SchemaError | null | undefined;
  /** The database and account that the table was found in. */
  place?: string | undefined;

  /** A fetch was sent and its first page has not come yet. */
  isDataLoading: boolean;
  /** Further pages are expected. */
  isStreaming?: boolean | undefined;
  /** The user has read on where the last fetch had stopped, so the next one may not reach as far. */
  isReadOn?: boolean | undefined;
  data?: LoadedData | null | undefined;
  /** What the shown rows came from; `lastParamsUsed` may already speak of other ones. */
  rowsRequest?: RowsRequest | undefined;
  /** These are not all rows that the request finds. */
  hasMore?: boolean | undefined;
  /** Items were written since, and only the table can tell which belong to the rows now. */
  isOutdated?: boolean | undefined;
  /** Why the last fetch failed. */
  error?: RequestFailure | null | undefined;
  stats?: TabFetchStats | undefined;
  /** The key attributes, then every other name in the order of its first appearance. */
  attributesList?: string[] | undefined;
  /** Names that the user hid. */
  excludedColumns?: string[] | undefined;
  /** What was last asked for, without the place where its pages go on. */
  lastParamsUsed?: FetchParams | undefined;
  /** Results that carry another key are late. */
  requestKey?: string | undefined;
  /** Absent while streaming is off. */
  streamId?: string | undefined;
  /** There are more items behind it. */
  lastEvaluatedKey?: PagingKey | undefined;
  sqlNextToken?: string | undefined;

  /** Filters for the filter bar to load and run once. */
  initialFiltersValue?: InitialFilters | undefined;
  filteringType?: FilteringType | undefined;
  partiqlResult?: PartiqlResult | undefined;
  /** Absent: the fetching options decide. */
  autoRefresh?: boolean | undefined;

  /** The table may have changed or gone since it was listed. */
  stale?: boolean | undefined;
  staleReason?: string | undefined;
}

export interface TableSchema extends TableDescription {
  /** The attribute that holds the time to live. */
  TTLAttribute?: string | undefined;
}

export type SchemaError = RequestFailure | ProfileLoadErrorRecord;

/** The facts of the first page with the items of all pages. */
export interface LoadedData extends Omit<PageOfItems, 'Items'> {
  Items?: ItemList | undefined;
  /** Those that came with a write. A later page may bring them again. */
  addedItems?: readonly Item[] | undefined;
  /** Those that went with a write, which may be undone. */
  removedItems?: readonly Item[] | undefined;
}

export type RowsRequest = Pick<FetchParams, 'operationType' | 'params' | 'sql'>;

/** Sums over the pages that are shown. */
export interface TabFetchStats {
  miliseconds: number;
  items: number;
  bytes: number;
  scannedCount: number;
  consumedCapacity: number;
  pages: number;
  lastKey?: PagingKey | undefined;
  /** Of the last page. */
  stopReason?: FetchStopReason | 'cancelled' | 'error' | undefined;
  stopLimit?: number | undefined;
}

/** A saved query. It may come from storage, so the filter bar checks the rest of it. */
export interface InitialFilters {
  filteringType?: FilteringType | undefined;
  favoriteId?: string | undefined;
  favoriteName?: string | undefined;
  /** The table that the favourite belongs to. */
  favoriteTablePath?: string | undefined;
  [queryStateField: string]: unknown;
}

export interface PartiqlResult {
  requestId: string;
  response: StatementBatchResult;
  /** The statements that were never sent, since one before them failed. */
  notRun?: readonly string[] | undefined;
  /** Milliseconds since 1970. */
  executedAt: number;
}

export interface MfaDetails {
  profileName: string;
  mfaSerial: string;
  /** The code goes to a reload of the profile. */
  isProfileReload?: boolean | undefined;
}

export interface TableListEntry {
  tablePath: string;
  profile: string;
  region: string;
  tableName: string;
  /** The region's list was remembered, not asked for. */
  cached?: true;
}
