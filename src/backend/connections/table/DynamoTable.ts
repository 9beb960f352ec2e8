import * as aws from '@aws-sdk/client-dynamodb';
import type { DynamoDBDocument } from '@aws-sdk/lib-dynamodb';
import type { TableDescription, TableDetails } from '../../../shared/protocol/tables';
import { partiqlStatementKind } from '../../../shared/text/partiql';
import { itemFromAttributeValues } from '../../../shared/values';
import { logger } from '../../logging/logger';
import { documentClient, dynamoDbClient } from '../awsClients';
import type { ManagedCredentials } from '../ManagedCredentials';
import { CREDENTIAL_REFRESH_TIMEOUT_MS } from '../timeLimits';
import type { AwsProfile } from '../types';
import { withTimeout } from '../withTimeout';
import {
  decodeEach,
  decodeReply,
  encodeEach,
  encodeRequest,
  type Lossless,
  type LosslessEach,
  mapMembers,
} from './losslessRequests';
import { readTableDescription } from './readTableDescription';
import { withConflictItemReturn } from './returnedItems';
import { sendForItems } from './sendForItems';

type BatchGetRequest = Omit<aws.BatchGetItemInput, 'RequestItems'> & {
  RequestItems: Record<string, Lossless<aws.KeysAndAttributes>>;
};
export type BatchWriteRequest = Omit<aws.BatchWriteItemInput, 'RequestItems'> & {
  RequestItems: Record<string, LosslessEach<aws.WriteRequest>[]>;
};
type TransactGetRequest = Omit<aws.TransactGetItemsInput, 'TransactItems'> & {
  TransactItems: LosslessEach<aws.TransactGetItem>[];
};
type TransactWriteRequest = Omit<aws.TransactWriteItemsInput, 'TransactItems'> & {
  TransactItems: LosslessEach<aws.TransactWriteItem>[];
};

/**
 * One table of a profile and region. Every request uses what the profile says at that moment, so the table goes on
 * working when the profile gets new credentials or is loaded again.
 *
 * Items, keys and expression values go in and come out in the program's own form. Failures are the
 * `AwsFailure`s of the clients. A write whose answer got lost is never sent a second time. A signal stops the request
 * that it is given to.
 */
export class DynamoTable {
  /** From the last successful `describeTable`. */
  tableDesc: TableDescription | undefined;

  constructor(
    readonly tableName: string,
    readonly region: string,
    private readonly findProfile: () => AwsProfile,
  ) {}

  get profile(): AwsProfile {
    return this.findProfile();
  }

  /** The same object for everybody, also for those who have the table in a wrapper. */
  get self(): DynamoTable {
    return this;
  }

  get credentials(): ManagedCredentials | undefined {
    return this.profile.credentials;
  }

  /** For reads, and for writes that may safely arrive twice. */
  get sdk(): aws.DynamoDB {
    return dynamoDbClient(this.#clientOptions());
  }

  /** For all other writes: sends a request again only when it was refused for its rate. */
  get writingSdk(): aws.DynamoDB {
    return dynamoDbClient({ ...this.#clientOptions(), throttlingOnly: true });
  }

  /** Takes and gives plain values with exact numbers. Sends requests again as `writingSdk` does. */
  get documentClient(): DynamoDBDocument {
    return documentClient({ ...this.#clientOptions(), throttlingOnly: true });
  }

  getTableName(): string {
    return this.tableName;
  }

  /** Also remembers the description as `tableDesc`. */
  async describeTable(): Promise<TableDetails> {
    const input = { TableName: this.tableName };
    const [{ Table }, timeToLive] = await Promise.all([
      this.sdk.describeTable(input),
      this.sdk.describeTimeToLive(input).catch((error: unknown) => {
        logger.error('Failed to get table TTL description', error, this.tableName);
      }),
    ]);
    this.tableDesc = readTableDescription(Table, this.tableName);
    const TimeToLiveDescription = timeToLive?.TimeToLiveDescription;
    return { Table: this.tableDesc, ...(TimeToLiveDescription && { TimeToLiveDescription }) };
  }

  async deleteTable(): Promise<{ TableDescription?: TableDescription }> {
    const { TableDescription } = await this.writingSdk.deleteTable({ TableName: this.tableName });
    return { TableDescription: TableDescription as TableDescription };
  }

  async query(input: Lossless<aws.QueryInput>, signal?: AbortSignal) {
    const { Items = [], ...page } = decodeReply(
      await sendForItems(this.sdk, new aws.QueryCommand(encodeRequest(input)), signal),
    );
    return { ...page, Items };
  }

  /** Takes the input of a query too: what only a query knows is left out. */
  async scan(
    { KeyConditionExpression, ScanIndexForward, ...input }: Lossless<aws.ScanInput & aws.QueryInput>,
    signal?: AbortSignal,
  ) {
    const { Items = [], ...page } = decodeReply(
      await sendForItems(this.sdk, new aws.ScanCommand(encodeRequest<aws.ScanInput>(input)), signal),
    );
    return { ...page, Items };
  }

  /** For whole-table exports: the start key goes in and comes out as the service spells it. */
  async scanForExport(input: aws.ScanInput, signal?: AbortSignal) {
    const { Items = [], LastEvaluatedKey } = await sendForItems(this.sdk, new aws.ScanCommand(input), signal);
    return { Items: Items.map(itemFromAttributeValues), LastEvaluatedKey };
  }

  /** Runs one PartiQL statement. Its items come as the service spells them. */
  async sql(input: aws.ExecuteStatementInput, signal?: AbortSignal): Promise<aws.ExecuteStatementOutput> {
    const isRead = partiqlStatementKind(input.Statement ?? '') === 'select';
    const sdk = isRead ? this.sdk : this.writingSdk;
    return sendForItems(sdk, new aws.ExecuteStatementCommand(input), signal);
  }

  async get(input: Lossless<aws.GetItemInput>) {
    return decodeReply(await sendForItems(this.sdk, new aws.GetItemCommand(encodeRequest(input))));
  }

  async put(input: Lossless<aws.PutItemInput>) {
    const request = encodeRequest<aws.PutItemInput>(withConflictItemReturn('PUT', input));
    return decodeReply(await sendForItems(this.writingSdk, new aws.PutItemCommand(request)));
  }

  async delete(input: Lossless<aws.DeleteItemInput>) {
    const request = encodeRequest<aws.DeleteItemInput>(withConflictItemReturn('DELETE', input));
    return decodeReply(await sendForItems(this.writingSdk, new aws.DeleteItemCommand(request)));
  }

  async update(input: Lossless<aws.UpdateItemInput>) {
    const request = encodeRequest<aws.UpdateItemInput>(withConflictItemReturn('UPDATE', input));
    return decodeReply(await sendForItems(this.writingSdk, new aws.UpdateItemCommand(request)));
  }

  async batchGet({ RequestItems, ...input }: BatchGetRequest) {
    const encoded = encodeEach<Record<string, aws.KeysAndAttributes>>(RequestItems);
    const output = await sendForItems(this.sdk, new aws.BatchGetItemCommand({ ...input, RequestItems: encoded }));
    const { Responses, UnprocessedKeys = {}, ...reply } = output;
    return {
      ...decodeReply(reply),
      Responses: mapMembers(Responses, items => items.map(itemFromAttributeValues)),
      UnprocessedKeys: decodeEach(UnprocessedKeys),
    };
  }

  /** What the service left undone comes back as `UnprocessedItems`, ready to be sent again. */
  async batchWrite({ RequestItems, ...input }: BatchWriteRequest, signal?: AbortSignal) {
    const encoded = mapMembers(RequestItems, writes => writes.map(encodeEach<aws.WriteRequest>));
    const command = new aws.BatchWriteItemCommand({ ...input, RequestItems: encoded });
    const { UnprocessedItems, ...reply } = await sendForItems(this.writingSdk, command, signal);
    return {
      ...decodeReply(reply),
      UnprocessedItems: mapMembers(UnprocessedItems, writes => writes.map(decodeEach)),
    };
  }

  async transactGet({ TransactItems, ...input }: TransactGetRequest) {
    const encoded = TransactItems.map(encodeEach<aws.TransactGetItem>);
    const command = new aws.TransactGetItemsCommand({ ...input, TransactItems: encoded });
    const { Responses = [], ...reply } = await sendForItems(this.sdk, command);
    return { ...decodeReply(reply), Responses: Responses.map(decodeReply) };
  }

  async transactWrite(input: TransactWriteRequest) {
    const { TransactItems, ...request } = withConflictItemReturn('TRANSACT_WRITE', input);
    const encoded = TransactItems.map(encodeEach<aws.TransactWriteItem>);
    const command = new aws.TransactWriteItemsCommand({ ...request, TransactItems: encoded });
    return decodeReply(await sendForItems(this.writingSdk, command));
  }

  /**
   * Renews credentials that are about to expire. Requests do so by themselves; `strict` is for long tasks that
   * should not begin without: it fails when there are no new credentials within a minute.
   */
  async refreshCredentials(strict = false): Promise<void> {
    const { credentials } = this;
    if (!credentials?.needsRefresh()) return;
    try {
      const refresh = credentials.refresh();
      await (strict ? withTimeout(CREDENTIAL_REFRESH_TIMEOUT_MS, refresh) : refresh);
    } catch (failure) {
      logger.warn('Failed to refresh credentials', failure);
      if (strict) throw failure;
    }
  }

  #clientOptions() {
    const { name, credentials, endpointUrl } = this.profile;
    return {
      profile: name,
      region: this.region,
      credentials,
      endpoint: endpointUrl || undefined,
      connectTimeoutMs: 3_000,
      // A database on somebody's own machine may read a whole table for one answer.
      ...(endpointUrl ? { timeoutMs: 60_000, failsAfterTimeout: true } : { timeoutMs: 3_000 }),
    };
  }
}
