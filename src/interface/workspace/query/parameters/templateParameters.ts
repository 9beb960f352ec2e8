/*
 * Finds the parameters of a query and puts values in their places, for the one mode that is about
 * to run. Both functions switch on that mode and read the same field of the state, so the names
 * asked for belong to the text that gets filled in. The given state is not changed: a copy with
 * the new texts is returned.
 */
import { stripStatementComments } from '../../../../shared/text/partiql';
import type { FilteringType } from '../../../state/tabs';
import type { QueryState } from '../../types';
import { isListOperator } from '../operators';
import {
  listTemplateParameters,
  type ParameterValues,
  substituteInJson,
  substituteInList,
  substituteInPartiql,
  substituteInText,
} from './substituteParameters';

/** The parameters that the user must fill in before the query can run. */
export function templateParametersOf(state: QueryState, mode: FilteringType): string[] {
  switch (mode) {
    case 'SIMPLE': {
      const texts = state.filterExpressions.flatMap(row => [row.attributeValue, row.attributeValueTo]);
      // The names are made unique a second time because listTemplateParameters does so only within
      // one text, and rows may share a parameter.
      return [...new Set(texts.flatMap(listTemplateParameters))];
    }
    case 'QUERY':
      return listTemplateParameters(state.rawQuery);
    case 'SQL':
      // Substitution leaves comments alone, so a parameter that stands only in a comment must not
      // be asked for.
      return listTemplateParameters(stripStatementComments(state.sqlQuery));
  }
}

/** The same query with the values in the places of their parameters. */
export function applyTemplateParameters(state: QueryState, values: ParameterValues, mode: FilteringType): QueryState {
  switch (mode) {
    case 'SIMPLE':
      return { ...state, filterExpressions: state.filterExpressions.map(row => fillIn(row, values)) };
    case 'QUERY':
      return { ...state, rawQuery: substituteInJson(state.rawQuery, values) };
    case 'SQL':
      return { ...state, sqlQuery: substituteInPartiql(state.sqlQuery, values) };
  }
}

function fillIn(row: QueryState['filterExpressions'][number], values: ParameterValues) {
  const { operator, attributeValue, attributeValueTo } = row;
  // Only a list can be written as JSON, where a value needs escaping. Elsewhere the whole field is
  // one value and takes the text unchanged.
  const substitute = isListOperator(operator) ? substituteInList : substituteInText;
  return {
    ...row,
    attributeValue: substitute(attributeValue, values),
    ...(attributeValueTo !== undefined && { attributeValueTo: substituteInText(attributeValueTo, values) }),
  };
}
