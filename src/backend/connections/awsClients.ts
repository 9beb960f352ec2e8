import { Account } from '@aws-sdk/client-account';
import { DynamoDB } from '@aws-sdk/client-dynamodb';
import { DynamoDBStreams } from '@aws-sdk/client-dynamodb-streams';
import type { PutObjectCommandInput, S3 } from '@aws-sdk/client-s3';
import { SSO } from '@aws-sdk/client-sso';
import { SSOOIDC } from '@aws-sdk/client-sso-oidc';
import { STS } from '@aws-sdk/client-sts';
import { DynamoDBDocument } from '@aws-sdk/lib-dynamodb';
import { awsFailureFields } from './clients/awsFailure';
import { ClientRequestHandler } from './clients/ClientRequestHandler';
import { PatientRetryStrategy } from './clients/PatientRetryStrategy';
import { shareClock } from './clients/shareClock';
import { ThrottlingRetryStrategy } from './clients/ThrottlingRetryStrategy';
import type { ManagedCredentials } from './ManagedCredentials';

/*
 * Every client of an AWS service is built here, when it is first asked for. Equal options give the same client,
 * which lives as long as its credentials: never destroy one. Its errors are `AwsFailure`s.
 */

// The SDK announces that its later versions need a newer Node; the installed ones do not.
process.env.AWS_SDK_JS_NODE_VERSION_SUPPORT_WARNING_DISABLED ??= 'true';

export interface AwsClientOptions {
  /** Name of the profile that the client works for. */
  profile: string;
  region: string;
  /** Without them signed requests fail; they never go out with keys found elsewhere on the machine. */
  credentials?: ManagedCredentials | undefined;
  /** Address of a service that is not AWS's own. */
  endpoint?: string | undefined;
  /** How often a failed request is sent again; 3 by default. */
  retries?: number | undefined;
  /** For writes that must not be applied twice: sends them again only when AWS refused them for their rate. */
  throttlingOnly?: boolean | undefined;
  /** Whether a request that timed out fails at once, however many retries it has otherwise. */
  failsAfterTimeout?: boolean | undefined;
  /** Longest wait for a connection, in milliseconds; 10 seconds by default. */
  connectTimeoutMs?: number | undefined;
  /** Longest silence on a connection, in milliseconds; 2 minutes by default. Long requests get more. */
  timeoutMs?: number | undefined;
}

export interface StsClientOptions extends AwsClientOptions {
  /** "legacy" means the one address for all regions, which also serves those that have STS switched off. */
  stsEndpointMode?: 'regional' | 'legacy' | undefined;
}

export const dynamoDbClient = shared(config => new DynamoDB({ ...config, ...DYNAMODB_SETTINGS }));

/** Works with plain values instead of typed ones; numbers come back as `{value}` with their exact text. */
export const documentClient = shared(config =>
  DynamoDBDocument.from(new DynamoDB({ ...config, ...DYNAMODB_SETTINGS }), {
    marshallOptions: { removeUndefinedValues: true },
    unmarshallOptions: { wrapNumbers: true },
  }),
);

/** Finds the region of a bucket by itself. */
export const s3Client = loadedWhenNeeded(async () => {
  const { S3 } = await import('@aws-sdk/client-s3');
  return shared(config => new S3({ ...config, ...S3_SETTINGS }));
});

/** Writes an object whose length is not known yet. When the body fails, there is no object. */
export async function uploadObject(client: S3, params: PutObjectCommandInput): Promise<void> {
  const { Upload } = await import('@aws-sdk/lib-storage');
  await new Upload({ client, params }).done();
}

export const streamsClient = shared(config => new DynamoDBStreams(config));

export const stsClient = shared((config, { stsEndpointMode }: StsClientOptions) =>
  stsEndpointMode === 'legacy' ? new STS({ ...config, ...GLOBAL_STS }) : new STS(config),
);

export const ssoClient = shared(config => new SSO(config));
export const ssoOidcClient = shared(config => new SSOOIDC(config));
export const accountClient = shared(config => new Account(config));

export const cloudWatchClient = loadedWhenNeeded(async () => {
  const { CloudWatch } = await import('@aws-sdk/client-cloudwatch');
  return shared(config => new CloudWatch(config));
});

export const serviceQuotasClient = loadedWhenNeeded(async () => {
  const { ServiceQuotas } = await import('@aws-sdk/client-service-quotas');
  return shared(config => new ServiceQuotas(config));
});

export const bedrockClient = loadedWhenNeeded(async () => {
  const { BedrockRuntime } = await import('@aws-sdk/client-bedrock-runtime');
  return shared(config => new BedrockRuntime(config));
});

/** For services whose code is large and rarely needed: it would slow every start of the program. */
function loadedWhenNeeded<Client>(load: () => Promise<(options: AwsClientOptions) => Client>) {
  let clients: ReturnType<typeof load> | undefined;
  return async (options: AwsClientOptions): Promise<Client> => {
    clients ??= load();
    return (await clients)(options);
  };
}

function shared<Options extends AwsClientOptions, Client extends { middlewareStack: MiddlewareUser; config: object }>(
  create: (config: AwsClientConfig, options: Options) => Client,
): (options: Options) => Client {
  const clientsOf = new WeakMap<object, Map<string, Client>>();
  return options => {
    const { credentials = NO_CREDENTIALS, ...settings } = options;
    const clients = clientsOf.get(credentials) ?? new Map<string, Client>();
    clientsOf.set(credentials, clients);
    // Written for every request. The same settings in another order would only make a second client.
    const key = JSON.stringify(settings);
    let client = clients.get(key);
    if (!client) {
      client = create(awsClientConfig(options), options);
      client.middlewareStack.use(awsFailureFields(options.credentials));
      if (!options.endpoint) shareClock(client);
      clients.set(key, client);
    }
    return client;
  };
}

type MiddlewareUser = { use(plugin: ReturnType<typeof awsFailureFields>): void };
type AwsClientConfig = ReturnType<typeof awsClientConfig>;

const NO_CREDENTIALS = {};
const GLOBAL_STS = { endpoint: 'https://sts.amazonaws.com', region: 'us-east-1' };

/*
 * These records name every setting that the SDK would otherwise take from the environment or from the [default]
 * section of the user's AWS files, whatever profile the client works for.
 */
const SDK_SETTINGS = {
  ignoreConfiguredEndpointUrls: true,
  retryMode: 'standard',
  useFipsEndpoint: false,
  useDualstackEndpoint: false,
  authSchemePreference: [],
};
const S3_SETTINGS = {
  followRegionRedirects: true,
  useArnRegion: false,
  disableMultiregionAccessPoints: false,
  disableS3ExpressSessionAuth: false,
  requestChecksumCalculation: 'WHEN_SUPPORTED',
  responseChecksumValidation: 'WHEN_SUPPORTED',
} as const;
const DYNAMODB_SETTINGS = { endpointDiscoveryEnabled: false, accountIdEndpointMode: 'disabled' } as const;

function awsClientConfig(options: AwsClientOptions) {
  const { region, endpoint, retries = 3, connectTimeoutMs = 10_000, timeoutMs = 120_000 } = options;
  const maxAttempts = retries + 1;
  return {
    ...SDK_SETTINGS,
    region,
    ...(endpoint && { endpoint }),
    credentials: signingKeys(options),
    maxAttempts,
    ...(options.failsAfterTimeout && { retryStrategy: new PatientRetryStrategy({ maxAttempts }) }),
    ...(options.throttlingOnly && { retryStrategy: new ThrottlingRetryStrategy({ maxAttempts }) }),
    requestHandler: new ClientRequestHandler({ connectTimeoutMs, timeoutMs, isAws: !endpoint }),
    customUserAgent: 'Sorvanta',
  };
}

function signingKeys({ profile, credentials }: AwsClientOptions) {
  const provide = async () => {
    const { accessKeyId, secretAccessKey, sessionToken } = (await credentials?.get()) ?? {};
    if (!accessKeyId || !secretAccessKey) throw missingCredentials(profile);
    return { accessKeyId, secretAccessKey, ...(sessionToken && { sessionToken }) };
  };
  // Otherwise the SDK keeps the first answer and goes on signing with keys that were renewed long ago.
  return Object.assign(provide, { memoized: true });
}

function missingCredentials(profile: string): Error {
  const error = new Error(`could not load credentials for profile ${profile}`);
  return Object.assign(error, { name: 'CredentialsError', code: 'CredentialsError' });
}
