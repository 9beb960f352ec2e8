import {
  type CredentialRefreshOptions,
  withCredentialRefresh,
} from '../../connections/credentials/refresh/runWithCredentialRefresh';
import type { DynamoTable } from '../../connections/table/DynamoTable';

const CLIENTS: ReadonlySet<unknown> = new Set<keyof DynamoTable>(['sdk', 'writingSdk', 'documentClient']);

/**
 * The same table, except that each of its calls, and of its clients' calls, is made again with new credentials when AWS
 * refused it for expired ones. Such a call changed nothing, so this is safe for every write.
 */
export function withRenewedCalls(table: DynamoTable, options?: CredentialRefreshOptions): DynamoTable {
  const renewed = withCredentialRefresh(table, table, options);
  return new Proxy(renewed, {
    get: (_target, name) => {
      const member = Reflect.get(renewed, name);
      return CLIENTS.has(name) ? withCredentialRefresh(member, table, options) : member;
    },
  });
}
