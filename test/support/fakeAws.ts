/*
 * A fake AWS on one port of this machine, for the real SDK clients:
 *   const aws = await startFakeAws(); sendAwsRequestsTo(aws.url);   // the clients of the backend, in a unit test
 *   spawn(program, { env: { ...home.environment, ...aws.environment } });       // the whole program
 *   new DynamoDB({ endpoint: aws.url, region, credentials });                   // a client of the test itself
 */
import { AwsError } from './aws/AwsError';
import { AwsServer } from './aws/AwsServer';
import type { AwsCall, AwsService, Members, ServiceOperation } from './aws/awsCall';
import type { Answer } from './aws/Scripts';
import { Identities, type IssuedKeys, unrecognizedKeys } from './aws/services/Identities';
import { bedrockOperations, cloudWatchOperations, serviceQuotaOperations } from './aws/services/monitoringServices';
import { DEFAULT_REGIONS, listRegions, type RegionStatus } from './aws/services/regions';
import { type Bucket, s3Operations } from './aws/services/s3Operations';
import { ssoOidcOperations, ssoOperations, stsOperations } from './aws/services/signInServices';
import { AwsTables } from './aws/tables/AwsTables';

export type { Answer, AwsCall };

export interface FakeAwsOptions {
  /** Any free one unless given. */
  port?: number;
  /** "apart" keeps the tables of every account and region to themselves, as AWS does. */
  tables?: 'apart' | 'shared';
  /** Waited before every answer. */
  delayMs?: number;
  /** How many reads of a table still show the old state after a change of its settings; none unless given. */
  settleAfterReads?: number;
  /** Names of regions with their state in every account. */
  regions?: Readonly<Record<string, RegionStatus>>;
}

export interface FakeAws {
  readonly url: string;
  readonly port: number;
  /** Makes a program that is started with it take this server for AWS. */
  readonly environment: Readonly<Record<string, string>>;
  /** Every request, oldest first. */
  readonly calls: AwsCall[];
  callsOf(operation: string): AwsCall[];
  /** Lays down how calls of one operation are answered, such as "ListTables". */
  script(operation: string, answer: Answer): void;
  /** Takes all scripted answers back. */
  clearScripts(): void;
  /** From now on AWS refuses this access key, SSO token, refresh token or client registration. */
  expire(keyOrToken: string): void;
  /** From now on the changes of every stream go to new shards, as when AWS splits those of a busy table. */
  splitShards(): void;
  /** The buckets of S3 by name. Tests put theirs here. */
  readonly buckets: Map<string, Bucket>;
  /** The account that an access key belongs to. Keys that were not issued here have one each. */
  accountOf(accessKeyId: string): string;
  /** Temporary keys of an account, for tests that do not go through a sign-in. */
  issueKeys(accountId: string, seconds?: number): IssuedKeys;
  close(): Promise<void>;
}

export async function startFakeAws(options: FakeAwsOptions = {}): Promise<FakeAws> {
  const identities = new Identities();
  const world = new FakeWorld(identities, options);
  const server = new AwsServer(call => world.answer(call), options.delayMs);
  await server.listen(options.port);
  return {
    url: server.url,
    port: server.port,
    environment: { SORVANTA_AWS_STAND_IN: server.url },
    calls: server.calls,
    callsOf: operation => server.calls.filter(call => call.operation === operation),
    script: (operation, answer) => server.scripts.add(operation, answer),
    clearScripts: () => server.scripts.clear(),
    expire: keyOrToken => identities.end(keyOrToken),
    splitShards: () => world.splitShards(),
    buckets: world.buckets,
    accountOf: accessKeyId => identities.identityOf(accessKeyId).accountId,
    issueKeys: (accountId, seconds = 3600) =>
      identities.issue({ accountId, arn: `arn:aws:sts::${accountId}:assumed-role/test/test`, seconds }),
    close: async () => {
      await server.close();
      await world.close();
    },
  };
}

/** What AWS remembers between calls. */
class FakeWorld {
  readonly buckets = new Map<string, Bucket>();
  readonly #tables = new Map<string, AwsTables>();
  readonly #regions: Readonly<Record<string, RegionStatus>>;
  readonly #services: Partial<Record<AwsService, Record<string, ServiceOperation>>>;

  constructor(
    private readonly identities: Identities,
    private readonly options: FakeAwsOptions,
  ) {
    this.#regions = options.regions ?? DEFAULT_REGIONS;
    this.#services = {
      sts: stsOperations(identities),
      sso: ssoOperations(identities),
      'sso-oidc': ssoOidcOperations(identities),
      account: { ListRegions: call => listRegions(this.#regions, call) },
      cloudwatch: cloudWatchOperations,
      'service-quotas': serviceQuotaOperations,
      'bedrock-runtime': bedrockOperations,
      s3: s3Operations(this.buckets),
    };
  }

  async answer(call: AwsCall): Promise<Members> {
    this.identities.check(call);
    if (call.service.startsWith('dynamodb')) return this.#tablesOf(call).run(call.operation, call.input);
    const operation = this.#services[call.service]?.[call.operation];
    if (operation) return operation(call);
    throw new AwsError('UnknownOperationException', `The fake has no ${call.service} ${call.operation}: script it.`);
  }

  splitShards(): void {
    for (const tables of this.#tables.values()) tables.splitShards();
  }

  async close(): Promise<void> {
    await Promise.all([...this.#tables.values()].map(tables => tables.close()));
  }

  #tablesOf({ accessKeyId = '', region = '', service }: AwsCall): AwsTables {
    if (this.#regions[region] === 'DISABLED') throw unrecognizedKeys(service);
    const isShared = this.options.tables === 'shared';
    const { accountId } = this.identities.identityOf(accessKeyId);
    const place = isShared ? 'shared' : `${accountId}/${region}`;
    const tables = this.#tables.get(place) ?? new AwsTables({ accountId, region }, this.options.settleAfterReads);
    this.#tables.set(place, tables);
    return tables;
  }
}
