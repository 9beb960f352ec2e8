/*
 * Turns the text of a file, or an already parsed value, into a WorkspaceFile, or into a sentence
 * that tells the user what is wrong. The readers below throw through demand at the first fault,
 * and validateWorkspaceFile catches that at the top and returns it as a result. Faults in
 * favourites, default queries and models refuse the whole file, whereas unfit history entries,
 * designer queries and query parameters are dropped without a word. Secret settings are dropped
 * too.
 */
import { isRecord } from '../../../../shared/values/isRecord';
import { toFavorite } from '../../../utils/storage/favorite';
import { isSecretSettingKey } from '../../../utils/storage/portableSettings';
import { WORKSPACE_VERSION, type WorkspaceFile } from './workspaceFile';

export type ValidationResult = { ok: true; workspace: WorkspaceFile } | { ok: false; error: string };

/** Reads a workspace from the text of a file, or says why it is none. */
export function validateWorkspaceFile(file: unknown): ValidationResult {
  try {
    return { ok: true, workspace: readWorkspaceFile(typeof file === 'string' ? parse(file) : file) };
  } catch (error) {
    // Only refusals raised here become results. Any other error is a fault of the program and
    // travels on to the caller.
    if (error instanceof WorkspaceFileError) return { ok: false, error: error.message };
    throw error;
  }
}

/** Says what is wrong with the file, in a sentence for the user. */
class WorkspaceFileError extends Error {}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new WorkspaceFileError('The file is not valid JSON.');
  }
}

function readWorkspaceFile(file: unknown): WorkspaceFile {
  demand(isRecord(file), 'The file does not contain a workspace object.');
  const { version, exportedAt } = file;
  // Older versions pass, even 0, and the number is handed on as it was read.
  demand(typeof version === 'number', 'The file has no workspace version.');
  demand(
    version <= WORKSPACE_VERSION,
    `Workspace version ${version} is newer than this Sorvanta supports (${WORKSPACE_VERSION}).`,
  );

  const favourites = readMembers(file, 'favourites', 'an object keyed by table path', (favorites, tablePath) => {
    // Malformed favourites become undefined and are filtered out, so a shorter list reveals them:
    // three favourites with one malformed give 2 against 3, and the file is refused.
    const read = Array.isArray(favorites) ? favorites.map(toFavorite).filter(favorite => favorite !== undefined) : [];
    const isWhole = Array.isArray(favorites) && read.length === favorites.length;
    demand(isWhole, `Favourites for "${tablePath}" are malformed (each needs id, name and params).`);
    return read;
  });
  const defaultQueries = readMembers(file, 'defaultQueries', 'an object keyed by table path', (query, tablePath) => {
    const favorite = toFavorite(query);
    demand(favorite !== undefined, `The default query for "${tablePath}" is malformed.`);
    return favorite;
  });
  // The default stands in only for a missing member; null is no array and is refused.
  const { history = [] } = file;
  demand(Array.isArray(history), '"history" must be an array.');
  const settings = readMembers(file, 'settings', 'an object', value => value);
  // Yields an empty record when the member is missing. The result below therefore asks the file
  // itself, so that "no options" stays distinct from "empty options".
  const streamingOptions = readMembers(file, 'streamingOptions', 'an object', value => value);
  return {
    version,
    exportedAt: typeof exportedAt === 'string' ? exportedAt : '',
    favourites,
    defaultQueries,
    history: history.filter(isHistoryEntry),
    settings: Object.fromEntries(Object.entries(settings).filter(([name]) => !isSecretSettingKey(name))),
    ...(file.streamingOptions !== undefined && { streamingOptions }),
    designer: readDesigner(readMembers(file, 'designer', 'an object', value => value)),
    queryParameters: readQueryParameters(file.queryParameters),
  };
}

function readDesigner(designer: Record<string, unknown>): WorkspaceFile['designer'] {
  const demandedType = 'an object keyed by model name';
  // The last argument is the name shown in messages, so that a fault reads "designer.models" and
  // not just "models".
  const models = readMembers(designer, 'models', demandedType, readModel, 'designer.models');
  const queries = readMembers(designer, 'queries', demandedType, readQueries, 'designer.queries');
  return { models, queries, ...(isRecord(designer.settings) && { settings: designer.settings }) };
}

function readModel(model: unknown, name: string): object {
  demand(isRecord(model), `Designer model "${name}" is malformed.`);
  return model;
}

function readQueries(queries: unknown, name: string): object[] {
  demand(Array.isArray(queries), `Designer queries for "${name}" must be an array.`);
  // Elements that are no records are left out, which can leave an empty list under the name.
  return queries.filter(isRecord);
}

/** They only fill fields in, so what is wrong among them is left out. */
function readQueryParameters(parameters: unknown): WorkspaceFile['queryParameters'] {
  const scopes = Object.entries(isRecord(parameters) ? parameters : {});
  return Object.fromEntries(
    scopes.flatMap(([scope, values]) => (isRecord(values) ? [[scope, textMembersOf(values)]] : [])),
  );
}

/**
 * Keeps only texts: { b: 'x', c: 3 } becomes { b: 'x' }.
 */
function textMembersOf(values: Record<string, unknown>): Record<string, string> {
  return Object.fromEntries(
    Object.entries(values).filter((member): member is [string, string] => typeof member[1] === 'string'),
  );
}

/** The checked members of a record in the file; none when the record is missing. */
function readMembers<T>(
  owner: Record<string, unknown>,
  name: string,
  demandedType: string,
  read: (value: unknown, name: string) => T,
  shownName = name,
): Record<string, T> {
  // As a default applies to undefined alone, a member that is null fails the next check instead of
  // counting as missing.
  const { [name]: members = {} } = owner;
  demand(isRecord(members), `"${shownName}" must be ${demandedType}.`);
  return Object.fromEntries(Object.entries(members).map(([key, value]) => [key, read(value, key)]));
}

function isHistoryEntry(entry: unknown): entry is object {
  // Any truthy createdAt will do, even one that is no date; such an entry sorts as the oldest when
  // histories are merged.
  return isRecord(entry) && typeof entry.tablePath === 'string' && Boolean(entry.createdAt);
}

/**
 * The asserts clause lets the compiler narrow the checked value afterwards, which is why callers
 * can use it without a cast.
 */
function demand(isMet: boolean, message: string): asserts isMet {
  if (!isMet) throw new WorkspaceFileError(message);
}
