import { favorite, favorites } from './storage/favorite';
import {
  count,
  countsByName,
  flag,
  lists,
  mark,
  plainText,
  record,
  records,
  texts,
  textsByName,
  textsIfStored,
} from './storage/formats';
import { type StoredEntry, storedFamily, storedValue } from './storage/StoredValue';

/** What the user reads before a reset. Entries may share a name; the settings themselves are named anyway. */
const SETTINGS = '';
const THEME = 'Theme';
const DESIGNER = 'Settings of the designer, and which model is open in it';

/**
 * Everything that the page remembers over a restart. A new key takes one line here:
 * how it is read and written, whether a reset removes it, and whether a workspace file takes it along.
 */
export const pageStorage = {
  /** Read with `getSetting`. */
  settings: storedValue('SORVANTA_SETTINGS', record, {
    warning: () => 'Failed to parse SORVANTA_SETTINGS',
    resetAs: SETTINGS,
    isExported: true,
  }),
  /** Read with `getFetchingOptions`. */
  fetchingOptions: storedValue('filterValues', record, { resetAs: 'Fetching options', isExported: true }),
  /** Read with `isDarkTheme`, and by public/theme.js. */
  userTheme: storedValue('user_theme', plainText, { resetAs: THEME }),
  osTheme: storedValue('os_theme', plainText, { resetAs: THEME }),
  isWelcomePageHidden: storedValue('hideWelcomePage', mark('1'), { resetAs: 'The choice to hide the welcome page' }),
  isTourWanted: storedValue('SHOW_TUTORIAL', flag('1', '0')),
  isQueryTourWanted: storedValue('SHOW_QUERY_TUTORIAL', flag('1', '0')),

  recentTables: storedValue('recentlyOpenedTables', texts),
  tableFilter: storedValue('TABLE_SEARCH', plainText, { resetAs: SETTINGS }),
  isFilterForAllProfiles: storedValue('TABLE_SELECTOR_ALL_PROFILES', flag('true', 'false', true), {
    resetAs: SETTINGS,
  }),
  /** Names of regions, by profile. */
  openedRegions: storedFamily('OPENED_TABLES_*', textsIfStored),
  skipsEmptyValuesOnImport: storedValue('IMPORT_SKIP_EMPTY_VALUES', flag('true', 'false'), { resetAs: SETTINGS }),

  queryHistory: storedValue('sorvantaHistory', records, { resetAs: 'Query history', isExported: true }),
  /** By table path, like the histories and columns below. */
  favorites: storedFamily('FAVOURITES_*', favorites, {
    warning: tablePath => `Ignoring corrupted favorites for ${tablePath}`,
    isExported: true,
  }),
  defaultQuery: storedFamily('DEFAULT_*', favorite, {
    warning: tablePath => `Ignoring a corrupted default query for ${tablePath}`,
    isExported: true,
  }),
  /** The names of the tables whose favourites are shown. */
  openedFavorites: storedValue('OPENED_FAVORITES', texts),
  /** By the id of a favourite; all other queries of a table share its path. */
  queryParameters: storedFamily('QUERY_PARAMS_*', textsByName, { isExported: true }),
  /** As text: `StoredItemHistory` joins it from the texts of its entries, which are written once. */
  itemHistory: storedFamily('sorvanta.itemHistory:*', plainText),
  /** How many changes the history of a table had no room for. */
  droppedHistory: storedFamily('sorvanta.droppedHistory:*', countsByName),
  /** Up to which number the histories know what was written. */
  knownWrites: storedValue('sorvanta.knownWrites', count),
  /** What `followLostChanges` knows of changes that wait to be saved. */
  unsavedChanges: storedValue('sorvanta.unsavedChanges', records),
  /** Whether text was typed in an item's own window, in words that `rememberItemWindowText` writes. */
  itemWindowText: storedValue('sorvanta.itemWindowText', plainText),
  jsonColumns: storedFamily('sorvanta.jsonColumns:*', lists),

  designerModel: storedFamily('model##*', record, {
    warning: () => 'Ignoring invalid saved Single-Table Designer state.',
    isExported: true,
  }),
  /** By model: what has changed since the whole model was written, which takes long. */
  designerModelChanges: storedFamily('sorvanta.designerChanges:*', record),
  openDesignerModel: storedValue('lastState', record, {
    warning: () => 'Ignoring invalid saved Single-Table Designer state.',
    resetAs: DESIGNER,
  }),
  openDesignerModelName: storedValue('designer##activeModel', plainText),
  designerSettings: storedValue('SORVANTA_SINGLE_TABLE_DESIGNER_SETTINGS', record, {
    warning: () => 'Failed to parse SORVANTA_SINGLE_TABLE_DESIGNER_SETTINGS',
    resetAs: DESIGNER,
    isExported: true,
  }),
  isDesignerTourClosed: storedValue('SHOW_SINGLE_TABLE_DESIGNER_TUTORIAL', mark('0')),
  /** Access patterns, by model. Last, since a table or profile may be called "…-queries" as well. */
  designerQueries: storedFamily('*-queries', records, {
    warning: model => `Ignoring invalid saved queries for model "${model}".`,
    isExported: true,
  }),
} satisfies Record<string, StoredEntry>;
