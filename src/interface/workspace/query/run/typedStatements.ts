import type { FilteringType } from '../../../state/tabs';
import type { QueryState } from '../../types';
import { readQueryHistory } from '../saved/queryHistory';

/**
 * Texts of the editors that ran, as they were typed, with their parameters: the history has values in place of these. Also
 * those that the program has written there.
 */
const known = new Set(['']);

export function noteRun({ sqlQuery, rawQuery }: QueryState, mode: FilteringType): void {
  if (mode === 'SQL') known.add(sqlQuery);
  if (mode === 'QUERY') known.add(rawQuery);
}

/** Whether nothing remembers the text, since it was typed and never ran. */
export function isOnlyTyped(text: string): boolean {
  return !known.has(text) && readQueryHistory().every(({ sqlQuery }) => sqlQuery !== text);
}
