/*
 * Reduces two shapes of a DynamoDB table, the description of an existing one and the parameters of
 * one still to be created, to the same model. Both entry functions take the shared part from
 * commonFacts and add what the shapes name differently: time to live, recovery, table class and
 * encryption. Options given by the caller win over what the table says. Nothing is kept between
 * calls.
 */
import type { CreateTableParams } from '../../../../shared/protocol/tables';
import type { TableSchema } from '../../../state/tabs';
import type { InfraStreamViewType, InfraTableModel, InfraTag } from './InfraTableModel';
import { capacityOf, type IndexRecord, indexModel, positiveCapacity } from './indexModel';
import { attributeTypesOf, collectAttributeDefinitions, splitKeySchema } from './keyAttributes';

type CreateTags = CreateTableParams['Tags'];

/** A table as the service describes it, with facts that other requests may have added. */
export interface DescribedTable extends Partial<TableSchema> {
  /**
   * Consulted only when the description has no SSEDescription.
   */
  SSESpecification?: { Enabled?: boolean | undefined; KMSMasterKeyArn?: string | undefined } | undefined;
  ContinuousBackupsDescription?:
    | { PointInTimeRecoveryDescription?: { PointInTimeRecoveryStatus?: string | undefined } | undefined }
    | undefined;
  Tags?: CreateTags;
}

export interface PlannedTable extends Partial<CreateTableParams> {
  /**
   * DynamoDB's CreateTable takes no time to live, which is set by a request of its own, so the
   * plan carries it here.
   */
  TimeToLiveSpecification?: { AttributeName?: string | undefined } | undefined;
}

/** What a table says in the same words before and after it is created. */
type TableFacts = Pick<
  DescribedTable,
  | 'TableName'
  | 'KeySchema'
  | 'AttributeDefinitions'
  | 'ProvisionedThroughput'
  | 'StreamSpecification'
  | 'DeletionProtectionEnabled'
  | 'Tags'
> & {
  /**
   * Typed by the members that indexModel reads, so that the indexes of both table shapes fit.
   */
  GlobalSecondaryIndexes?: readonly IndexRecord[] | undefined;
  LocalSecondaryIndexes?: readonly IndexRecord[] | undefined;
};

/** What is given here holds, whatever the table itself says. */
export interface TableModelOptions {
  /**
   * Options are read with `??`: an explicit false or an empty list of tags also wins, and only a
   * missing value falls back to the table.
   */
  deletionProtection?: boolean | undefined;
  pointInTimeRecovery?: boolean | undefined;
  tags?: readonly InfraTag[] | undefined;
}

/** A table that exists. */
export function tableModelFromDescription(table: DescribedTable, options: TableModelOptions = {}): InfraTableModel {
  const { SSEDescription, SSESpecification } = table;
  // SSEDescription decides alone when it is there. The key below is taken from the same source as
  // the status, so the two are not mixed.
  const isEncrypted = SSEDescription ? SSEDescription.Status === 'ENABLED' : SSESpecification?.Enabled === true;
  return {
    ...commonFacts(table, isProvisioned(table), options),
    ttlAttribute: table.TTLAttribute || undefined,
    pointInTimeRecovery: options.pointInTimeRecovery ?? recoveryOf(table) ?? false,
    tableClass: tableClassOf(table.TableClassSummary?.TableClass),
    ...encryptionOf(isEncrypted, (SSEDescription ?? SSESpecification)?.KMSMasterKeyArn),
  };
}

/** A table that is still to be created. */
export function tableModelFromCreateParams(params: PlannedTable, options: TableModelOptions = {}): InfraTableModel {
  const { SSESpecification } = params;
  return {
    ...commonFacts(params, params.BillingMode === 'PROVISIONED', options),
    ttlAttribute: params.TimeToLiveSpecification?.AttributeName || undefined,
    pointInTimeRecovery: options.pointInTimeRecovery ?? false,
    tableClass: tableClassOf(params.TableClass),
    ...encryptionOf(SSESpecification?.Enabled === true, SSESpecification?.KMSMasterKeyId),
  };
}

/** Whether the table can be restored to any moment; nothing when the description doesn't say so. */
export function recoveryOf({ ContinuousBackupsDescription }: DescribedTable): boolean | undefined {
  const status = ContinuousBackupsDescription?.PointInTimeRecoveryDescription?.PointInTimeRecoveryStatus;
  // A status such as "DISABLED" gives false, which stays distinct from undefined.
  return status === undefined ? undefined : status === 'ENABLED';
}

function commonFacts(table: TableFacts, provisioned: boolean, options: TableModelOptions) {
  // Must come first: the schemas of the table and of its indexes name attributes without types and
  // look them up here.
  const types = attributeTypesOf(table.AttributeDefinitions);
  const keys = splitKeySchema(table.KeySchema, types);
  const globalSecondaryIndexes = (table.GlobalSecondaryIndexes ?? []).map(index =>
    indexModel(index, types, provisioned),
  );
  // A local index shares the throughput of its table, so it gets no capacity even when the table
  // is provisioned.
  const localSecondaryIndexes = (table.LocalSecondaryIndexes ?? []).map(index => indexModel(index, types, false));
  // Table keys go before index keys in the definitions. With table keys pk and sk and an index on
  // sk and status, the order is pk, sk, status, then any other defined attribute.
  return {
    tableName: table.TableName || 'Table',
    ...keys,
    globalSecondaryIndexes,
    localSecondaryIndexes,
    attributeDefinitions: collectAttributeDefinitions(
      [keys, ...globalSecondaryIndexes, ...localSecondaryIndexes],
      table.AttributeDefinitions,
    ),
    billingMode: provisioned ? ('PROVISIONED' as const) : ('PAY_PER_REQUEST' as const),
    ...(provisioned && capacityOf(table.ProvisionedThroughput)),
    streamViewType: streamOf(table.StreamSpecification),
    deletionProtection: options.deletionProtection ?? table.DeletionProtectionEnabled === true,
    tags: options.tags ?? tagsOf(table.Tags),
  };
}

/** A table that was never paid by request may say nothing of how it is paid. */
function isProvisioned({ BillingModeSummary, ProvisionedThroughput }: DescribedTable): boolean {
  // The summary decides when present. Without one, 5 read units mean provisioned, while 0 or no
  // units mean paid by request.
  if (BillingModeSummary) return BillingModeSummary.BillingMode !== 'PAY_PER_REQUEST';
  return positiveCapacity(ProvisionedThroughput?.ReadCapacityUnits) !== undefined;
}

const VIEW_TYPES: readonly InfraStreamViewType[] = ['NEW_IMAGE', 'OLD_IMAGE', 'NEW_AND_OLD_IMAGES', 'KEYS_ONLY'];

/**
 * A stream that is switched off and a view type outside the list both give undefined; searching
 * the list also narrows the text to the union without a cast.
 */
function streamOf(stream: TableSchema['StreamSpecification']): InfraStreamViewType | undefined {
  return stream?.StreamEnabled === true ? VIEW_TYPES.find(type => type === stream.StreamViewType) : undefined;
}

function tableClassOf(name: string | undefined): InfraTableModel['tableClass'] {
  return name === 'STANDARD_INFREQUENT_ACCESS' ? name : 'STANDARD';
}

function encryptionOf(isEnabled: boolean, key: string | undefined): Pick<InfraTableModel, 'encryption' | 'kmsKeyArn'> {
  // The key is looked at only when encryption is on, so a key beside a disabled setting does not
  // reach the model.
  if (!isEnabled) return { encryption: 'DEFAULT' };
  return key ? { encryption: 'CUSTOMER_MANAGED', kmsKeyArn: key } : { encryption: 'AWS_MANAGED' };
}

function tagsOf(tags: CreateTags = []): InfraTag[] {
  // Tags without a key are dropped, and a missing value becomes an empty text.
  return tags.filter(({ Key }) => typeof Key === 'string').map(({ Key, Value = '' }) => ({ key: Key, value: Value }));
}
