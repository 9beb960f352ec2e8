import { DynamoDB } from '@aws-sdk/client-dynamodb';
import { StaticCredentials } from '../src/backend/connections/ManagedCredentials';
import { DynamoTable } from '../src/backend/connections/table/DynamoTable';

export const TableName = 'Customers';
export const tablePath = `bench#eu-west-1#${TableName}`;
const credentials = { accessKeyId: 'AKIABENCH', secretAccessKey: 'secret' };

/** The table as the program has it, and a store that knows it alone. */
export function openBenchTable(endpointUrl: string) {
  const profile = { name: 'bench', credentials: new StaticCredentials(credentials), endpointUrl, regions: [] };
  const table = new DynamoTable(TableName, 'eu-west-1', () => profile);
  return { table, store: { getTableByPath: () => table, reportTableMissing: () => {} } };
}

export type BenchStore = ReturnType<typeof openBenchTable>['store'];

/** The client of the SDK, as anybody would make it. */
export function plainClient(endpoint: string): DynamoDB {
  return new DynamoDB({ endpoint, region: 'eu-west-1', credentials });
}
