import type { PayloadShape } from '../../../shared/protocol/payloadShape';
import { runWithCredentialRefresh } from '../../connections/credentials/refresh/runWithCredentialRefresh';
import type { ProfileStore } from '../../connections/store/ProfileStore';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { TABLE_NOT_LOADED, tableNotFoundError } from '../dataRequestError';
import { requireOpenedTable } from '../items/requireSameTable';
import { reportMissingTable } from './reportMissingTable';
import { type Answers, type RequestChannel, type RequestOn, serveRequest } from './serveRequest';
import { withRenewedCalls } from './withRenewedCalls';

export type TableFinder = Pick<ProfileStore, 'getTableByPath' | 'reportTableMissing'>;

type TableRequest = { tablePath: string };

/** The channels with requests about one table. */
export type TableChannel = {
  [C in RequestChannel]: [Extract<RequestOn<C>, TableRequest>] extends [never] ? never : C;
}[RequestChannel];

export interface TableService<Request, Echo, Result, Failure> extends Answers<Request, Echo, Failure> {
  /** All members but `tablePath`. */
  accepts: Omit<PayloadShape<Request>, 'tablePath'>;
  /** What the user reads when the table is not loaded, where this channel says it in words of its own. */
  notLoaded?(tablePath: string): string;
  /** Gives what the answer carries besides. Calls of the table and of its clients renew expired credentials. */
  run(table: DynamoTable, request: Request & Echo, signal: AbortSignal): Promise<Result>;
  /**
   * The work may start anew when credentials had expired. Needed where it uses clients that are not the table's own, or
   * `sendForItems`; wrong where that would repeat a change.
   */
  isRepeatable?: true;
}

/** Serves requests about a loaded table, as `serveRequest` does. */
export function serveTable<
  C extends TableChannel,
  const Echo extends object,
  Result extends object,
  Failure extends object,
>(channel: C, store: TableFinder, service: TableService<RequestOn<C> & TableRequest, Echo, Result, Failure>) {
  const { accepts } = service;
  return serveRequest(channel, {
    ...service,
    accepts: { tablePath: 'text', ...accepts } as PayloadShape<RequestOn<C>>,
    run: (received, signal) => {
      const request = received as typeof received & TableRequest;
      return workOnTable(store, request.tablePath, { ...service, signal }, table =>
        service.run(table, request, signal),
      );
    },
  });
}

interface WorkOptions extends Pick<TableService<unknown, unknown, unknown, unknown>, 'notLoaded' | 'isRepeatable'> {
  signal: AbortSignal;
}

/** Finds the table for the work, which runs as `TableService` says. For requests that name their table differently. */
export async function workOnTable<Result>(
  store: TableFinder,
  tablePath: string,
  { notLoaded = () => TABLE_NOT_LOADED.message, isRepeatable, signal }: WorkOptions,
  work: (table: DynamoTable) => Promise<Result>,
): Promise<Result> {
  const table = store.getTableByPath(tablePath);
  if (!table) {
    store.reportTableMissing(tablePath);
    const message = notLoaded(tablePath);
    throw Object.assign(new Error(message), tableNotFoundError(message));
  }
  try {
    const shouldRetry = () => !signal.aborted;
    if (!isRepeatable) {
      // New credentials may belong to another account, where other items would be changed.
      const beforeRepeat = () => requireOpenedTable(table);
      await beforeRepeat();
      signal.throwIfAborted();
      return await work(withRenewedCalls(table, { shouldRetry, beforeRepeat }));
    }
    return await runWithCredentialRefresh(table, () => work(table), { shouldRetry });
  } catch (failure) {
    await reportMissingTable(failure, table, tablePath);
    throw failure;
  }
}
