import { isWriteStatement, splitPartiqlStatements } from '../../../../shared/text/partiql';
import { defaultScanRequest, type TabRecord, type TabsAction } from '../../../state/tabs';

/** Reads the tab's rows again; the beginning of its table when its last request cannot be repeated. */
export function refetchLastQuery(tab: TabRecord, dispatch: (action: TabsAction) => void): void {
  const { lastParamsUsed } = tab;
  const isRepeatable = lastParamsUsed?.sql === undefined ? lastParamsUsed?.params : isSingleRead(lastParamsUsed.sql);
  dispatch({ type: 'FETCH_DATA_REQUEST', params: isRepeatable ? lastParamsUsed : defaultScanRequest(tab) });
}

function isSingleRead(sql: string): boolean {
  const [statement, ...others] = splitPartiqlStatements(sql);
  return statement !== undefined && others.length === 0 && !isWriteStatement(statement);
}
