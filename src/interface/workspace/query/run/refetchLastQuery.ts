import { isWriteStatement, splitPartiqlStatements } from '../../../../shared/text/partiql';
import { defaultScanRequest, lastReadOf, type TabRecord, type TabsAction } from '../../../state/tabs';

/**
 * Reads the tab's rows again, whatever has been typed into its filters since; the beginning of its table when its last
 * request cannot be repeated.
 */
export function refetchLastQuery(tab: TabRecord, dispatch: (action: TabsAction) => void): void {
  const last = lastReadOf(tab);
  const isRepeatable = last.sql === undefined ? last.params !== undefined : isSingleRead(last.sql);
  dispatch({ type: 'FETCH_DATA_REQUEST', params: isRepeatable ? last : defaultScanRequest(tab) });
}

function isSingleRead(sql: string): boolean {
  const [statement, ...others] = splitPartiqlStatements(sql);
  return statement !== undefined && others.length === 0 && !isWriteStatement(statement);
}
