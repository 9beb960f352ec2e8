// Lists the tables of 50 profiles with 17 regions each, against a plain loop of the same calls.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { isMainThread, parentPort, Worker } from 'node:worker_threads';
import pLimit from 'p-limit';
import { dynamoDbClient } from '../src/backend/connections/awsClients';
import { sendAwsRequestsTo } from '../src/backend/connections/clients/awsStandIn';
import { StaticCredentials } from '../src/backend/connections/ManagedCredentials';
import { loadRegionsForProfiles } from '../src/backend/connections/regions/loadRegionsForProfiles';
import type { AwsProfile } from '../src/backend/connections/types';
import type { SendFunction } from '../src/shared/protocol/messaging';
import { DEFAULT_REGIONS } from '../test/support/aws/services/regions';
import { startFakeAws } from '../test/support/fakeAws';
import { compare, conclude, memoryInUse } from './harness';

/**
 * Times the listing of tables for many profiles and the memory that the result holds. The same
 * module plays two parts: the main thread measures, while a worker started from it answers the
 * calls at an address that it posts back. AWS requests are pointed there first; one listing then
 * gives the printed figures, and `compare` sets further ones against the plain loop. Both sides
 * take their profiles from `createProfiles`.
 */
const PROFILES = 50;
const REGIONS = Object.keys(DEFAULT_REGIONS).filter(region => DEFAULT_REGIONS[region] === 'ENABLED_BY_DEFAULT');
const TABLES_PER_REGION = 6;
const CALL_MS = 20;

if (isMainThread) await measure();
else await serve();

/** In a thread of its own, or the server's work would count as ours. */
async function serve(): Promise<void> {
  const aws = await startFakeAws({ delayMs: CALL_MS });
  const TableNames = Array.from({ length: TABLES_PER_REGION }, (_, index) => `customer-orders-${index}`);
  aws.script('ListTables', { reply: { TableNames } });
  parentPort?.postMessage(aws.url);
}

let runs = 0;

/** With names of their own, so that no tables are remembered from an earlier run. */
function createProfiles(): AwsProfile[] {
  runs += 1;
  return Array.from({ length: PROFILES }, (_, index) => ({
    name: `team-${runs}-${index}`,
    credentials: new StaticCredentials({ accessKeyId: `AKIA${index}`, secretAccessKey: 'secret' }),
    defaultRegion: 'eu-west-1',
    customRegions: REGIONS,
    regions: [],
  }));
}

/** Done when every region has arrived. Tells when the first tables could be seen. */
function listAll(profiles: AwsProfile[]): Promise<number> {
  const start = performance.now();
  let firstTables = 0;
  // One `REGION_RESULT` is awaited for all but one region of each profile: 50 × 16 = 800 with 17
  // regions. This must match the number of messages sent, as the countdown alone resolves the
  // promise.
  let missing = PROFILES * (REGIONS.length - 1);
  return new Promise(resolve => {
    const send: SendFunction = (channel, ..._payload) => {
      firstTables ||= performance.now() - start;
      if (channel === 'REGION_RESULT' && --missing === 0) resolve(firstTables);
    };
    void loadRegionsForProfiles(profiles, send, { fullScan: true });
  });
}

/** As many calls at a time as the program makes: 24 for the first regions, 12 for the others. */
async function listPlainly(): Promise<void> {
  const profiles = createProfiles();
  const list = async ({ name, credentials }: AwsProfile, region: string) => {
    const client = dynamoDbClient({ profile: name, region, credentials, retries: 0 });
    const { TableNames } = await client.listTables({});
    if (TableNames?.length !== TABLES_PER_REGION) throw new Error('Tables are missing');
  };
  const [first = '', ...others] = REGIONS;
  await pLimit(24).map(profiles, profile => list(profile, first));
  const calls = profiles.flatMap(profile => others.map(region => ({ profile, region })));
  // Starts only when the first regions are done, so the two limits never add up. At 20 ms a call,
  // 50 calls by 24 take 3 turns and 800 by 12 take 67: about 1.4 seconds at least.
  await pLimit(12).map(calls, ({ profile, region }) => list(profile, region));
}

async function measure(): Promise<void> {
  const directory = await mkdtemp(join(tmpdir(), 'sorvanta-bench-'));
  process.env.SORVANTA_DATA_DIR = directory;
  const server = new Worker(fileURLToPath(import.meta.url));
  try {
    // The listener is attached in the same turn that creates the worker, so the address cannot
    // arrive unheard.
    sendAwsRequestsTo(await new Promise<string>(resolve => server.once('message', resolve)));
    const before = memoryInUse();
    const profiles = createProfiles();
    const firstTables = await listAll(profiles);
    // Read from the profiles themselves, whose `regions` began empty. With every region filled
    // this gives 50 × 17 × 6 = 5,100.
    const tables = profiles.flatMap(({ regions }) => regions.flatMap(region => region.tables)).length;
    console.log(`First tables after ${firstTables.toFixed(0)} ms`);
    console.log(`${tables} tables hold ${(memoryInUse() - before).toFixed(1)} MB`);
    const ratio = await compare({
      // The number from `listAll` is the time to the first tables, not that of the whole run, so
      // it is kept from `compare`.
      ours: async () => void (await listAll(createProfiles())),
      reference: listPlainly,
    });
    conclude({ name: 'profiles', ratio, limit: 1.2 });
  } finally {
    await server.terminate();
    await rm(directory, { recursive: true });
  }
}
