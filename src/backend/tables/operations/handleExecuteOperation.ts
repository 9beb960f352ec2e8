/*
 * Carries out a single put, update or delete that is described by program text, by reading the
 * call out of the text and making it through a table object of its own. The profile has to be
 * loaded before the program is read; then the region is chosen, running saves are awaited and a
 * listed table is checked, and only after that is the call sent. On failure the text is read a
 * second time, so that the error can be returned along with the parameters of the call.
 */
import type { Handler } from '../../../shared/protocol/messaging';
import { parseTablePath, tablePathOf } from '../../../shared/text/tablePath';
import { runWithCredentialRefresh } from '../../connections/credentials/refresh/runWithCredentialRefresh';
import type { ProfileStore } from '../../connections/store/ProfileStore';
import { DynamoTable } from '../../connections/table/DynamoTable';
import { withTimeout } from '../../connections/withTimeout';
import { toDynamoOperationError } from '../conflicts';
import { runningSaves } from '../items/itemOperationHandlers';
import { requireOpenedTable } from '../items/requireSameTable';
import { withOutcome } from '../items/writeOutcome';
import { type Cancellation, serveRequest } from '../requests/serveRequest';
import type { WrittenOperation } from './readOperation';

const PATIENCE_SECONDS = 120;

/**
 * Makes the call of a program that the Operation Builder wrote, with the credentials of a profile. A call that takes too
 * long may still have its effect.
 */
export function handleExecuteOperation(
  store: Pick<ProfileStore, 'profiles' | 'getTableByPath'>,
  { running }: { running?: Cancellation<unknown> } = {},
): Handler<'EXECUTE_OPERATION'> {
  return serveRequest('EXECUTE_OPERATION', {
    accepts: { code: 'any', profileName: 'text', region: 'text?', tablePath: 'text?', operationType: 'text?' },
    echo: () => ({}),
    running,
    run: async ({ code, profileName, region, tablePath = '' }, signal) => {
      if (typeof code !== 'string' || !code.trim()) throw new Error('No operation code to execute.');
      const profile = store.profiles.get(profileName);
      if (!profile) throw new Error(`Profile "${profileName}" is not loaded. Reload profiles and try again.`);
      const operation = await readProgram(code);
      // The first region that is not empty wins: request, table path, profile, program. The
      // operators are || and not ??, so an empty string also passes on to the next one.
      const place = region || parseTablePath(tablePath).region || profile.defaultRegion || operation.region || '';
      const table = new DynamoTable(String(operation.params.TableName), place, () => profile);
      await runningSaves.untilSaved(tablePath, signal);
      signal.throwIfAborted();
      // Looked up by the table name in the program and the chosen region, which may differ from
      // the table path of the request. A table the store does not list is used without this check.
      const listed = store.getTableByPath(tablePathOf({ profileName, region: place, tableName: table.tableName }));
      if (listed) await requireOpenedTable(listed);
      const call = runWithCredentialRefresh(table, () => table[operation.method](operation.params as never));
      // Made up front and named TimeoutError, so that the failure path receives an error it can
      // tell apart by name.
      const timeout = new Error(`Operation timed out after ${PATIENCE_SECONDS}s.`);
      timeout.name = 'TimeoutError';
      return { result: await withTimeout(PATIENCE_SECONDS * 1000, call, timeout) };
    },
    // The parameters read during the run are not handed over here, hence the second reading. Text
    // that cannot be read gives {} and does not hide the first failure.
    fail: async (failure, { code, operationType = 'UNKNOWN' as string }) => {
      const params = await paramsOf(code);
      return { error: withOutcome(toDynamoOperationError(failure, operationType, params), failure), params };
    },
  });
}

/** The parser is large and rarely needed, so it is loaded when it is. */
async function readProgram(code: string): Promise<WrittenOperation> {
  const { readOperation } = await import('./readOperation');
  return readOperation(code);
}

/** Empty when the program does not get as far as defining them. */
async function paramsOf(code: string): Promise<object> {
  try {
    return (await readProgram(code)).params;
  } catch {
    return {};
  }
}
