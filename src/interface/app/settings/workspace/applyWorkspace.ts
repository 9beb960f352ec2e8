import { isRecord } from '../../../../shared/values/isRecord';
import { pageStorage } from '../../../utils/pageStorage';
import { writeTogether } from '../../../utils/storage/browserStorage';
import { readDesignerModel } from '../../../utils/storage/designerModels';
import type { Favorite } from '../../../utils/storage/favorite';
import { importedSettings, localSettings } from '../../../utils/storage/portableSettings';
import type { StoredEntry, StoredFamily } from '../../../utils/storage/StoredValue';
import { entryOf, replacedKeys } from '../../../utils/storage/storedEntries';
import { mergeHistoryEntries } from './mergeHistoryEntries';
import { replacedModels } from './replacedModels';
import { countWorkspace, type WorkspaceCounts } from './workspaceCounts';
import type { WorkspaceFile } from './workspaceFile';

/** Merging keeps what is there and adds what is new. */
export type ApplyMode = 'merge' | 'replace';

type Changes = Map<string, string | undefined>;

export interface AppliedWorkspace extends WorkspaceCounts {
  mode: ApplyMode;
  /** Where the user's own designer models are now whose names those of the file have taken. */
  earlierModels: readonly string[];
}

/** Takes a workspace over, wholly or not at all: then it fails with a sentence for the user. */
export function applyWorkspace(workspace: WorkspaceFile, mode: ApplyMode): AppliedWorkspace {
  const { favourites, defaultQueries, designer, queryParameters } = workspace;
  const isMerge = mode === 'merge';
  const changes: Changes = new Map(isMerge ? [] : replacedKeys().map(key => [key, undefined]));

  putMembers(changes, pageStorage.favorites, favourites, isMerge && addNewFavorites);
  putMembers(changes, pageStorage.defaultQuery, defaultQueries, isMerge && ((stored, added) => stored ?? added));
  const replaced = isMerge ? replacedModels(designer.models) : [];
  for (const [name, freeName] of replaced) copyModel(changes, name, freeName);
  putMembers(changes, pageStorage.designerModel, designer.models);
  // They belong to the model that was there before.
  for (const name of Object.keys(designer.models)) {
    changes.set(pageStorage.designerModelChanges.of(name).entryOf({})[0], undefined);
  }
  putMembers(changes, pageStorage.designerQueries, designer.queries, isMerge && addNewQueries);
  putMembers(changes, pageStorage.queryParameters, queryParameters, isMerge && mergeMembers);
  for (const [key, text] of valueEntries(workspace, isMerge)) changes.set(key, text);

  if (!writeTogether(changes)) {
    throw new Error("Sorvanta's storage has no room for this workspace. Nothing was changed.");
  }
  return { ...countWorkspace(workspace), mode, earlierModels: replaced.map(([, freeName]) => freeName) };
}

/** With its access patterns. */
function copyModel(changes: Changes, name: string, freeName: string): void {
  const { designerModel, designerQueries } = pageStorage;
  putMembers(changes, designerModel, { [freeName]: { ...readDesignerModel(name), modelName: freeName } });
  putMembers(changes, designerQueries, { [freeName]: designerQueries.of(name).read() });
}

/** What there is only once. */
function valueEntries({ history, settings, streamingOptions, designer }: WorkspaceFile, isMerge: boolean) {
  const storedSettings = pageStorage.settings.read() ?? {};
  const keptSettings = isMerge ? storedSettings : localSettings(storedSettings);
  const storedHistory = isMerge ? pageStorage.queryHistory.read() : [];
  const { fetchingOptions, designerSettings } = pageStorage;
  return [
    pageStorage.queryHistory.entryOf(mergeHistoryEntries(storedHistory, history)),
    pageStorage.settings.entryOf({ ...keptSettings, ...importedSettings(settings) }),
    ...(streamingOptions
      ? [fetchingOptions.entryOf({ ...(isMerge && fetchingOptions.read()), ...streamingOptions })]
      : []),
    ...(designer.settings
      ? [designerSettings.entryOf({ ...(isMerge && designerSettings.read()), ...designer.settings })]
      : []),
  ];
}

/** Without a way to merge, the value of the file takes the place of the stored one. */
function putMembers<T>(
  changes: Changes,
  family: StoredFamily<T> & StoredEntry,
  members: Readonly<Record<string, T>>,
  merge: false | ((stored: T, added: T) => T) = false,
): void {
  for (const [name, added] of Object.entries(members)) {
    const stored = family.of(name);
    const [key, text] = stored.entryOf(merge ? merge(stored.read(), added) : added);
    // A name out of a file must not lead to an entry of another kind, such as the history of a table.
    if (entryOf(key) === family) changes.set(key, text);
  }
}

function addNewFavorites(stored: readonly Favorite[], added: readonly Favorite[]): readonly Favorite[] {
  const ids = new Set<string>();
  return [...stored, ...added].filter(({ id }) => !ids.has(id) && ids.add(id));
}

function addNewQueries(stored: readonly object[], added: readonly object[]): readonly object[] {
  const nameOf = (query: object) => (isRecord(query) ? query.name : undefined);
  const names = new Set(stored.map(nameOf));
  return [...stored, ...added.filter(query => !names.has(nameOf(query)))];
}

function mergeMembers<T extends object>(stored: T, added: T): T {
  return { ...stored, ...added };
}
