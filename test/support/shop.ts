import { type FaultyLine, startFaultyLine } from './faultyLine';
import { type Program, startProgram } from './program';
import { seedSampleTables } from './sampleTables';
import { startTableServer, type TableServer } from './tableServer';

export const shopRegion = 'eu-west-1';
export const shopCredentials = { accessKeyId: 'test', secretAccessKey: 'test' };

/** The real program with one profile, "shop", whose table "orders" stands on a server of its own. */
export interface Shop {
  readonly server: TableServer;
  /** Between the program and the server. */
  readonly line: FaultyLine;
  readonly program: Program;
  close(): Promise<void>;
}

export async function startShop(environment: NodeJS.ProcessEnv = {}): Promise<Shop> {
  const server = await startTableServer();
  await seedSampleTables(server.url, { region: shopRegion, credentials: shopCredentials, tables: ['orders'] });
  const line = await startFaultyLine(server.port);
  const program = await startProgram({
    environment,
    config: `[profile shop]\nregion = ${shopRegion}\nsorvanta_endpoint_url = ${line.url}\n`,
  });
  return {
    server,
    line,
    program,
    async close() {
      await program.stop();
      line.close();
      await server.close();
    },
  };
}
