import { pageStorage } from '../../../utils/pageStorage';
import { readDesignerModel } from '../../../utils/storage/designerModels';
import type { Favorite } from '../../../utils/storage/favorite';
import { exportedSettings } from '../../../utils/storage/portableSettings';
import type { StoredEntry, StoredFamily } from '../../../utils/storage/StoredValue';
import { storedNames } from '../../../utils/storage/storedEntries';

export const WORKSPACE_VERSION = 1;

type ByName<T> = Readonly<Record<string, T>>;

/** What moves from one installation to another. The names of its members stand in users' files. */
export interface WorkspaceFile {
  version: number;
  /** As ISO text, or empty when nobody knows. */
  exportedAt: string;
  /** By table path, like the default queries. */
  favourites: ByName<readonly Favorite[]>;
  defaultQueries: ByName<Favorite>;
  history: readonly object[];
  settings: ByName<unknown>;
  streamingOptions?: ByName<unknown>;
  /** By the names of the models. */
  designer: { models: ByName<object>; queries: ByName<readonly object[]>; settings?: ByName<unknown> };
  /** By the id of a favourite or a table path. */
  queryParameters: ByName<ByName<string>>;
}

/** Everything that the page keeps for the user, without secrets. */
export function readWorkspace(now = new Date()): WorkspaceFile {
  const streamingOptions = pageStorage.fetchingOptions.read();
  const designerSettings = pageStorage.designerSettings.read();
  return {
    version: WORKSPACE_VERSION,
    exportedAt: now.toISOString(),
    favourites: membersOf(pageStorage.favorites, favorites => favorites.length > 0),
    defaultQueries: membersOf(pageStorage.defaultQuery),
    history: pageStorage.queryHistory.read(),
    settings: exportedSettings(pageStorage.settings.read() ?? {}),
    ...(streamingOptions && { streamingOptions }),
    designer: {
      models: designerModels(),
      queries: membersOf(pageStorage.designerQueries, queries => queries.length > 0),
      ...(designerSettings && { settings: designerSettings }),
    },
    queryParameters: membersOf(pageStorage.queryParameters, values => Object.keys(values).length > 0),
  };
}

function designerModels(): ByName<object> {
  return Object.fromEntries(
    storedNames(pageStorage.designerModel).flatMap(name => {
      const model = readDesignerModel(name);
      return model ? [[name, model]] : [];
    }),
  );
}

function membersOf<T>(
  family: StoredFamily<T> & StoredEntry,
  isKept: (value: NonNullable<T>) => boolean = () => true,
): ByName<NonNullable<T>> {
  return Object.fromEntries(
    storedNames(family).flatMap(name => {
      const value = family.of(name).read();
      return value && isKept(value) ? [[name, value]] : [];
    }),
  );
}
