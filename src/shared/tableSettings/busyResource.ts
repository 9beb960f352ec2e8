import type { TableSettingsSnapshot } from '../protocol/tableSettings';
import { BUSY_REPLICA_STATUSES } from './limits';

export interface BusyResource {
  /** As at the beginning of a sentence. */
  name: string;
  status: string;
}

/** What DynamoDB is still changing, if anything: until then it refuses other changes of the table. */
export function busyResourceOf(snapshot: TableSettingsSnapshot): BusyResource | undefined {
  const { tableName, tableStatus, table, globalSecondaryIndexes, replicas } = snapshot;
  const indexes = globalSecondaryIndexes.map(index => ({
    ...index,
    name: `Global secondary index ${index.indexName}`,
  }));
  const states: BusyResource[] = [
    { name: `Table ${tableName}`, status: tableStatus },
    ...indexes.map(({ name, status }) => ({ name, status })),
    ...[{ ...table, name: `Table ${tableName}` }, ...indexes].map(
      ({ name, warmThroughput: { status = 'ACTIVE' } }) => ({
        name: `${name} warm throughput`,
        status,
      }),
    ),
    ...replicas.replicas
      .filter(({ status }) => BUSY_REPLICA_STATUSES.includes(status))
      .map(({ regionName, status }) => ({ name: `Replica ${regionName}`, status })),
  ];
  return states.find(({ status }) => status !== 'ACTIVE');
}
