import { DynamoDB } from '@aws-sdk/client-dynamodb';
import { type FaultyLine, startFaultyLine } from './faultyLine';
import { localProfile } from './home';
import { type Program, startProgram } from './program';
import { seedSampleTables } from './sampleTables';
import { startTableServer, type TableServer } from './tableServer';

export const shopRegion = 'eu-west-1';
const credentials = { accessKeyId: 'test', secretAccessKey: 'test' };

/** The real program with one profile, "shop", whose tables stand on a server of its own. */
export interface Shop {
  readonly server: TableServer;
  /** Between the program and the server. */
  readonly line: FaultyLine;
  readonly program: Program;
  /** Somebody else at the same tables. */
  readonly colleague: DynamoDB;
  close(): Promise<void>;
}

export interface ShopOptions {
  environment?: NodeJS.ProcessEnv;
  /** Creates the tables, in place of the sample table "orders". */
  fill?: (colleague: DynamoDB) => Promise<unknown>;
}

export async function startShop({ environment = {}, fill }: ShopOptions = {}): Promise<Shop> {
  const server = await startTableServer();
  const colleague = new DynamoDB({ endpoint: server.url, region: shopRegion, credentials });
  if (fill) await fill(colleague);
  else await seedSampleTables(server.url, { region: shopRegion, credentials, tables: ['orders'] });
  const line = await startFaultyLine(server.port);
  const program = await startProgram({ environment, config: localProfile('shop', line.url) });
  return {
    server,
    line,
    program,
    colleague,
    async close() {
      await program.stop();
      colleague.destroy();
      line.close();
      await server.close();
    },
  };
}
