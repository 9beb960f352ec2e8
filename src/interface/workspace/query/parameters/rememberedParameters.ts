import type { FilteringType } from '../../../state/tabs';
import { pageStorage } from '../../../utils/pageStorage';
import type { QueryState } from '../../types';
import type { ParameterValues } from './substituteParameters';
import { applyTemplateParameters, templateParametersOf } from './templateParameters';

/** A favourite has values of its own; all other queries of a table share theirs. */
export function parameterScopeOf({ favoriteId }: QueryState, { tablePath }: { tablePath: string }): string {
  return favoriteId ?? tablePath;
}

export function readRememberedParameters(scope: string): ParameterValues {
  return pageStorage.queryParameters.of(scope).read();
}

/** Values that were remembered under other names stay. */
export function rememberParameters(scope: string, values: ParameterValues): void {
  pageStorage.queryParameters.of(scope).write({ ...readRememberedParameters(scope), ...values });
}

/** What the fields of the parameters start with. */
export function initialParameterValues(names: readonly string[], known: ParameterValues): ParameterValues {
  return Object.fromEntries(names.map(name => [name, Object.hasOwn(known, name) ? known[name]! : '']));
}

/** The query with the values that were entered last. Fails with a sentence for the user when one never was. */
export function fillInRememberedParameters(
  state: QueryState,
  tab: { tablePath: string },
  mode: FilteringType,
): QueryState {
  const values = readRememberedParameters(parameterScopeOf(state, tab));
  const missing = templateParametersOf(state, mode).filter(name => !Object.hasOwn(values, name));
  if (missing.length > 0) {
    const names = missing.map(name => `{{${name}}}`).join(', ');
    throw new Error(`No value is known for ${names}; run the query once first.`);
  }
  return applyTemplateParameters(state, values, mode);
}
