import { copyText } from '../../../state/copyText';
import type { FilteringType } from '../../../state/tabs';
import type { Store } from '../../../utils/createStore';
import { excerptOf } from '../../grid/cells/editedCell';
import { offerTypedText } from '../../grid/cells/offerTypedText';
import type { QueryState } from '../../types';
import { filterRowText } from '../request/filterTextOf';
import { readQueryHistory } from '../saved/queryHistory';
import type { QueryAction } from '../state/queryReducer';

/** Shorter texts are typed again in no time. */
export const MIN_TYPED_LENGTH = 6;

/**
 * Texts that ran, as they were typed, with their parameters: the history has values in place of these. Also those that were
 * saved, or that the program has written into the filter bar.
 */
const kept = new Set<string>();

/** Without a mode, it holds for all that stands in the filter bar. */
export function noteKept(state: QueryState, mode?: FilteringType): void {
  const texts = textsOf(state);
  for (const text of mode ? texts[mode] : Object.values(texts).flat()) kept.add(text);
}

/** What was typed into the filter bar and never ran: nothing else remembers it. */
export function typedQueriesOf(state: QueryState): string[] {
  const texts = Object.values(textsOf(state)).flat();
  const typed = texts.filter(text => text.length >= MIN_TYPED_LENGTH && !kept.has(text));
  if (typed.length === 0) return typed;
  const history = readQueryHistory().flatMap(({ sqlQuery, sorvantaParams = [] }) => [
    sqlQuery,
    ...sorvantaParams.map(filterRowText),
  ]);
  return typed.filter(text => !history.includes(text));
}

/** Puts something else into the filter bar, and offers what was typed there and is lost by it. */
export function replaceQuery(query: Store<QueryState, QueryAction>, action: QueryAction): void {
  const typed = typedQueriesOf(query.getState());
  query.dispatch(action);
  const left = typedQueriesOf(query.getState());
  offerQueries(typed.filter(text => !left.includes(text)));
  // The program has written what is new there.
  for (const text of left) if (!typed.includes(text)) kept.add(text);
}

/** For what was typed, is nowhere else, and has just lost its place. */
export function offerQueries(texts: readonly string[]): void {
  if (texts.length === 0) return;
  const text = texts.join('\n');
  offerTypedText(`No longer in the filter bar: ${excerptOf(text)}. "Keep it" copies it.`, {
    id: `typed ${text}`,
    keep: () => {
      void copyText(text);
      return true;
    },
  });
}

function textsOf({ filterExpressions, rawQuery, sqlQuery }: QueryState): Record<FilteringType, string[]> {
  const filters = filterExpressions.filter(row => row.attributeValue !== '' || row.attributeValueTo);
  return { SIMPLE: filters.map(filterRowText), QUERY: [rawQuery], SQL: [sqlQuery] };
}
