/*
 * Sets up a fake AWS and a local table server with the same sample tables, then starts the program
 * with a profile for each. Both are filled before the program starts, so it finds the tables from
 * the beginning. The colleague's client talks to the fake AWS directly, past the program.
 */
import { DynamoDB } from '@aws-sdk/client-dynamodb';
import { keysSection } from './backendSession';
import { type FakeAws, startFakeAws } from './fakeAws';
import { localProfile } from './home';
import { type Program, startProgram } from './program';
import { seedSampleTables } from './sampleTables';
import { startTableServer, type TableServer } from './tableServer';

const region = 'eu-west-1';

/** The real program with two profiles: "company" with the table "orders" in AWS, and "local" with one on this machine. */
export interface Company {
  readonly aws: FakeAws;
  readonly local: TableServer;
  readonly program: Program;
  /** Somebody else in the same account. */
  readonly colleague: DynamoDB;
  close(): Promise<void>;
}

export async function startCompany(environment: NodeJS.ProcessEnv = {}): Promise<Company> {
  const [aws, local] = await Promise.all([startFakeAws(), startTableServer()]);
  // The key id must match what `keysSection('company')` writes, "AKIA" and "COMPANY", so that
  // program and colleague share an account.
  const credentials = { accessKeyId: 'AKIACOMPANY', secretAccessKey: 'secret' };
  await Promise.all(
    [aws, local].map(({ url }) => seedSampleTables(url, { region, credentials, tables: ['orders', 'sessions'] })),
  );
  const program = await startProgram({
    credentials: keysSection('company'),
    config: `[profile company]\nregion = ${region}\n${localProfile('local', local.url)}`,
    environment: { ...aws.environment, ...environment },
  });
  const colleague = new DynamoDB({ endpoint: aws.url, region, credentials });
  return {
    aws,
    local,
    program,
    colleague,
    close: async () => {
      // The program stops first, while the servers it talks to still answer.
      await program.stop();
      colleague.destroy();
      await Promise.all([aws.close(), local.close()]);
    },
  };
}
