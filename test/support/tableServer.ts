import { AwsServer } from './aws/AwsServer';
import type { AwsCall } from './aws/awsCall';
import type { Answer } from './aws/Scripts';
import { LocalTables } from './aws/tables/LocalTables';

export interface TableServer {
  readonly url: string;
  readonly port: number;
  readonly calls: AwsCall[];
  script(operation: string, answer: Answer): void;
  close(): Promise<void>;
}

/** A DynamoDB-compatible service of one's own machine, in memory. It accepts any keys and region, all with the same tables. */
export async function startTableServer(options: { port?: number; delayMs?: number } = {}): Promise<TableServer> {
  const tables = new LocalTables({ accountId: '000000000000', region: 'us-east-1' });
  const server = new AwsServer(call => tables.run(call.operation, call.input), options.delayMs);
  await server.listen(options.port);
  return {
    url: server.url,
    port: server.port,
    calls: server.calls,
    script: (operation, answer) => server.scripts.add(operation, answer),
    close: async () => {
      await server.close();
      await tables.close();
    },
  };
}
