/*
 * Wraps the DynamoDB calls that concern the settings of a single table. Reads go through the
 * table's own `sdk`, while changes go through the client that `controlPlaneClient` gives for the
 * table's profile and region. The methods return what the service answers, except that tags are
 * gathered from their pages and a missing policy becomes an empty answer. None of them waits for a
 * change to take effect; that is left to the caller.
 */
import type { DescribeTableOutput, DynamoDB, GetResourcePolicyOutput, Tag } from '@aws-sdk/client-dynamodb';
import type {
  TableSettingsOperation,
  UpdateContinuousBackupsInput,
  UpdateTableInput,
  UpdateTimeToLiveInput,
} from '../../../shared/protocol/tableSettings';
import { validationError } from '../../../shared/text/controlPlaneError';
import { isAwsEndpoint } from '../../connections/endpoints/isAwsEndpoint';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { controlPlaneClient } from '../controlPlaneClient';
import { createQuotaProvider, type QuotaProvider } from './quota';

/**
 * Picks the input of one kind of operation out of the union, so the methods below accept exactly
 * what a plan holds for that kind.
 */
type InputOf<Kind extends TableSettingsOperation['kind']> = Extract<TableSettingsOperation, { kind: Kind }>['input'];

/** Reads and changes one table as a whole. Changes are never sent twice. */
export class TableSettingsClient {
  constructor(
    private readonly table: DynamoTable,
    readonly getThroughputQuota: QuotaProvider = createQuotaProvider(table),
  ) {}

  get isAwsEndpoint(): boolean {
    return isAwsEndpoint(this.table.profile.endpointUrl);
  }

  async describeTable(): Promise<DescribeTableOutput> {
    const { tableName: TableName } = this.table;
    // An empty table name is refused here, before anything is sent.
    if (!TableName) throw validationError('No DynamoDB table was selected.');
    return this.table.sdk.describeTable({ TableName });
  }

  describeTimeToLive() {
    return this.table.sdk.describeTimeToLive({ TableName: this.table.tableName });
  }

  describeContinuousBackups() {
    return this.table.sdk.describeContinuousBackups({ TableName: this.table.tableName });
  }

  async listTags(ResourceArn: string): Promise<Tag[]> {
    const tags: Tag[] = [];
    let NextToken: string | undefined;
    // The first request has no token. If it returns "a" and the request with "a" returns "a"
    // again, the loop ends with the tags of both pages.
    do {
      const page = await this.table.sdk.listTagsOfResource({ ResourceArn, NextToken });
      tags.push(...(page.Tags ?? []));
      // A token that comes back would lead round in circles.
      NextToken = page.NextToken === NextToken ? undefined : page.NextToken;
    } while (NextToken);
    return tags;
  }

  /** Without a policy the answer is empty. */
  async getResourcePolicy(ResourceArn: string): Promise<GetResourcePolicyOutput> {
    try {
      return await this.table.sdk.getResourcePolicy({ ResourceArn });
    } catch (failure) {
      // The text of an error begins with its name, so this matches the name as well as the
      // message. Other failures are rethrown, so that a denied read isn't mistaken for a table
      // without a policy.
      if (/PolicyNotFound/i.test(String(failure))) return {};
      throw failure;
    }
  }

  /**
   * A getter, so each change asks for the client with the profile and region that the table has at
   * that moment.
   */
  get #writing(): DynamoDB {
    return controlPlaneClient(this.table.profile, this.table.region);
  }

  updateTable(input: UpdateTableInput) {
    return this.#writing.updateTable(input);
  }

  updateTimeToLive(input: UpdateTimeToLiveInput) {
    return this.#writing.updateTimeToLive(input);
  }

  updateContinuousBackups(input: UpdateContinuousBackupsInput) {
    return this.#writing.updateContinuousBackups(input);
  }

  tagResource(input: InputOf<'tag-resource'>) {
    return this.#writing.tagResource(input);
  }

  untagResource(input: InputOf<'untag-resource'>) {
    return this.#writing.untagResource(input);
  }

  putResourcePolicy(input: InputOf<'put-resource-policy'>) {
    return this.#writing.putResourcePolicy(input);
  }

  deleteResourcePolicy(input: InputOf<'delete-resource-policy'>) {
    return this.#writing.deleteResourcePolicy(input);
  }
}
