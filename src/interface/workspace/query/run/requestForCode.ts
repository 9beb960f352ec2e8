import type { FetchParams } from '../../../../shared/protocol/tables';
import type { TabRecord } from '../../../state/tabs';
import type { QueryState } from '../../types';
import { fillInRememberedParameters } from '../parameters/rememberedParameters';
import { buildFetchParams } from '../request/fetchParams';
import { checkFilterGroups } from '../request/filterExpression';

/** What the simple filters read, for a program that finds the same items. Fails with a sentence for the user. */
export function requestForCode(tab: TabRecord, state: QueryState): FetchParams {
  const { filterExpressions, usedIndex, scanIndexForward } = fillInRememberedParameters(state, tab, 'SIMPLE');
  const groups = checkFilterGroups(filterExpressions);
  // Without its groups the filter would find something else.
  if (!groups.balanced) throw new Error(groups.message);
  return buildFetchParams(tab, filterExpressions, scanIndexForward, usedIndex);
}
