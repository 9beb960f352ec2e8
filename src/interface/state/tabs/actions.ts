import type {
  ProfileDiscoveryDiagnostic,
  ProfileSummary,
  RegionResult,
  ReloadProfileResult,
} from '../../../shared/protocol/connections';
import type {
  FetchDataFailure,
  FetchDataResult,
  FetchParams,
  TableDetailsResult,
} from '../../../shared/protocol/tables';
import type { Item } from '../../../shared/values';
import type { SettingsSection } from '../settingsSections';
import type { SessionEvent } from './profileStatus';
import type { FilteringType, InitialFilters, MfaDetails, PartiqlResult, TabSection } from './types';

/** Everything that the central store can be told. Results of the backend come under the names of their channels. */
export type TabsAction = TabStripAction | TabAction | FetchAction | ItemAction | ProfileAction | RegionAction;

export type TabStripAction =
  | { type: 'CHANGE_ACTIVE_TAB'; tabKey: string }
  | { type: 'NEXT_TAB' }
  | { type: 'PREV_TAB' }
  | {
      type: 'NEW_TAB';
      /** By default the first profile. */
      profileName?: string | undefined;
      tablePath?: string | undefined;
      showSchema?: boolean | undefined;
      initialFiltersValue?: InitialFilters | undefined;
    }
  | { type: 'CLOSE_TAB'; tabKey: string };

/** They speak of the selected tab where they name none. */
export type TabAction =
  /** An empty key leaves the tab without a table. */
  | { type: 'CHANGE_ACTIVE_TABLE_KEY'; tableKey: string }
  /** The section that is already open closes. */
  | { type: 'CHANGE_CURRENT_TAB_SECTION'; section: TabSection }
  | { type: 'OPEN_SETTINGS_SECTION'; settingsSection: SettingsSection }
  | { type: 'CHANGE_SETTINGS_SECTION'; settingsSection: SettingsSection }
  | { type: 'SET_EXCLUDED_COLUMNS'; excludedColumns: string[] }
  | { type: 'SET_FILTERING_TYPE'; filteringType: FilteringType }
  | { type: 'SHOW_DATA'; showData: boolean }
  | { type: 'MARK_ROWS_OUTDATED'; tabKey: string }
  | { type: 'SET_AUTO_REFRESH'; enabled: boolean; tabKey?: string | undefined }
  | { type: 'CONSUME_INITIAL_FILTERS'; tabKey: string }
  | { type: 'SET_PARTIQL_RESULT'; tabKey: string; result?: PartiqlResult | undefined }
  | { type: 'CHANGE_MFA_DETAILS'; mfaDetails?: MfaDetails | undefined }
  | { type: 'CHANGE_CURRENT_PROFILE_V2'; profileName: string }
  | { type: 'SET_DARK_MODE'; isDark: boolean }
  /** Both only redraw: something that the store does not hold has changed. */
  | { type: 'SET_CURRENTLY_EDITED_CELL' }
  | { type: 'ADD_NEW_FAV' };

export type FetchAction =
  | { type: 'FETCH_DATA_REQUEST'; params?: FetchParams | undefined }
  | { type: 'TABLE_DETAILS_RESULT'; payload: TableDetailsResult }
  | { type: 'FETCH_DATA_RESULT'; payload: FetchDataResult }
  | { type: 'FETCH_DATA_ERROR'; payload: FetchDataFailure }
  | { type: 'RESUME_STREAM' }
  | { type: 'PAUSE_STREAM'; streamId?: string | undefined };

/** By default the selected tab; with a table path the selected tab when it shows the table, else the first that does. */
export interface ItemPlace {
  tablePath?: string | undefined;
  /** The very tab, as long as it shows the table. */
  tabKey?: string | undefined;
}

/** What the table holds under a key; no item when it is gone. */
export interface StoredRecord {
  key: Item;
  /** Of an item that is not new. */
  before?: Item | undefined;
  item?: Item | undefined;
  /** Whether an undo has put it back, so that it is shown like a new one where it is missing. */
  isRestored?: boolean | undefined;
  /**
   * The key of a row that the tab must have had: where it has asked for some items only, it gets no others. Absent where
   * the item belongs in any case.
   */
  formerKey?: Item | undefined;
}

export type ItemAction =
  | { type: 'PURGE_ALL_RECORDS'; tablePath?: string | undefined }
  /** Each key comes once. Items that are new and not loaded yet come to stand first, the last of them at the top. */
  | ({ type: 'SHOW_STORED_RECORDS'; records: readonly StoredRecord[] } & ItemPlace);

export type ProfileAction =
  | { type: 'PROFILES_REQUEST' }
  | { type: 'PROFILES_RESULT'; payload: ProfileSummary[] }
  | { type: 'PROFILE_DISCOVERY_DIAGNOSTIC'; payload: ProfileDiscoveryDiagnostic }
  /** Facts about one profile, all of them or some. */
  | {
      type: 'PROFILE_RESULT';
      profile: Partial<ProfileSummary> & Pick<ProfileSummary, 'name'> & { credentials?: unknown };
    }
  | {
      type: 'PROFILE_SESSION_CHANGED';
      profileName: string;
      event: SessionEvent;
      /** The device whose code begins the next session. */
      mfaSerial?: string | undefined;
    }
  | { type: 'RELOAD_PROFILE_REQUESTED'; profileName: string }
  | { type: 'RELOAD_PROFILE_RESULT'; payload: ReloadProfileResult };

export type RegionAction =
  | { type: 'REGION_TABLES_REQUESTED'; profileName: string; region: string; force?: boolean | undefined }
  | { type: 'REGION_TABLES_TIMED_OUT'; profileName: string; region: string }
  | { type: 'REGION_RESULT'; payload: RegionResult }
  | { type: 'CHANGE_EXCLUDED_REGIONS'; excludedRegions?: string[] | undefined }
  | { type: 'ADD_TABLE'; tablePath: string }
  | { type: 'REMOVE_TABLE'; tablePath: string };
