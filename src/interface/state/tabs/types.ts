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

export interface ProfileRecord extends ProfileSummary {
  regions: RegionRecord[];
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

export interface TabRecord {
  /** Also the `key` of the tab's requests and results. */
  key: string;
  title: string;
  /** Empty when no table is chosen. */
  tablePath: string;
  profileName: string;
  /** Milliseconds since 1970. */
  createdAt: number;
  activeSection: TabSection;
  settingsSection: SettingsSection;
  /** False: the data section starts on the schema. */
  showData: boolean;

  isSchemaLoading: boolean;
  /** The table path whose region must list its tables before the schema can be loaded. */
  awaitingRegion?: string | undefined;
  schema?: TableSchema | undefined;
  schemaError?: SchemaError | null | undefined;

  /** A fetch was sent and its first page has not come yet. */
  isDataLoading: boolean;
  /** Further pages are expected. */
  isStreaming?: boolean | undefined;
  data?: LoadedData | null | undefined;
  /** What the shown rows came from; `lastParamsUsed` may already speak of other ones. */
  rowsRequest?: RowsRequest | undefined;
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

  /** Asks the user for a code. */
  mfaDetails?: MfaDetails | undefined;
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
