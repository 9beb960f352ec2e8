import { isRecord, readStoredJson, storeIfPossible } from '../../../utils/storedJson';
import type { QueryState } from '../../types';
import type { ParameterValues } from './substituteParameters';

/** A favourite has values of its own; all other queries of a table share theirs. */
export function parameterScopeOf({ favoriteId }: QueryState, { tablePath }: { tablePath: string }): string {
  return favoriteId ?? tablePath;
}

export function readRememberedParameters(scope: string): ParameterValues {
  const stored = readStoredJson(keyOf(scope));
  if (!isRecord(stored)) return {};
  return Object.fromEntries(
    Object.entries(stored).filter((entry): entry is [string, string] => typeof entry[1] === 'string'),
  );
}

/** Values that were remembered under other names stay. */
export function rememberParameters(scope: string, values: ParameterValues): void {
  storeIfPossible(keyOf(scope), JSON.stringify({ ...readRememberedParameters(scope), ...values }));
}

/** What the fields of the parameters start with. */
export function initialParameterValues(names: readonly string[], known: ParameterValues): ParameterValues {
  return Object.fromEntries(names.map(name => [name, Object.hasOwn(known, name) ? known[name]! : '']));
}

function keyOf(scope: string): string {
  return `QUERY_PARAMS_${scope}`;
}
