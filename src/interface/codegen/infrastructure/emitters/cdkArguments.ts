/*
 * Turns the model of a table into the argument lines of AWS CDK constructs, for the table and for
 * its global and local indexes. What to say and in which order is decided here once; how it is
 * written comes from the language object that the caller passes in, so that the targets cannot
 * drift apart in content. Attributes, projections and capacities go through shared helpers. The
 * result is a list of lines without the construct around them.
 */
import type { InfraAttribute, InfraIndexModel, InfraTableModel } from '../model/InfraTableModel';
import { capacityUnits, type InfrastructureOptions, quotedList, quotedLiteral, tableIdOf } from './templateParts';

/** How a language writes what the constructs of the AWS CDK are made with. */
export interface CdkLanguage {
  /** One argument on a line; its name is given as in TypeScript. */
  argument(name: string, value: string | number): string;
  /**
   * Name and type arrive as finished code, the name already in quotes, and must not be quoted
   * again.
   */
  attribute(name: string, type: string): string;
  boolean(value: boolean): string;
  comment(text: string): string;
  removalPolicy(policy: string): string;
  /**
   * Both arguments are quoted literals already. The result is an expression that refers to an
   * existing key.
   */
  importedKey(id: string, arn: string): string;
}

/**
 * From the letters that DynamoDB uses to the member names of the CDK: "S" becomes
 * dynamodb.AttributeType.STRING.
 */
const ATTRIBUTE_TYPES = { S: 'STRING', N: 'NUMBER', B: 'BINARY' };

/**
 * Gives the lines in the order in which they appear in the code. Table class, encryption and key
 * are named only where they differ from the default. Deletion protection and recovery are always
 * written, also when they are off.
 */
export function tableArguments(
  model: InfraTableModel,
  { removalPolicy = 'RETAIN', comments = true }: InfrastructureOptions,
  language: CdkLanguage,
): string[] {
  const { argument, boolean } = language;
  const { sortKey, ttlAttribute, streamViewType, encryption, kmsKeyArn } = model;
  const lines = [
    argument('tableName', quotedLiteral(model.tableName)),
    argument('partitionKey', attributeLiteral(model.partitionKey, language)),
    sortKey && argument('sortKey', attributeLiteral(sortKey, language)),
    argument('billingMode', `dynamodb.BillingMode.${model.billingMode}`),
    ...capacityArguments(model, model, language),
    ttlAttribute && argument('timeToLiveAttribute', quotedLiteral(ttlAttribute)),
    streamViewType && argument('stream', `dynamodb.StreamViewType.${streamViewType}`),
    argument('deletionProtection', boolean(model.deletionProtection)),
    argument('pointInTimeRecovery', boolean(model.pointInTimeRecovery)),
    model.tableClass !== 'STANDARD' && argument('tableClass', `dynamodb.TableClass.${model.tableClass}`),
    encryption !== 'DEFAULT' && argument('encryption', `dynamodb.TableEncryption.${encryption}`),
    kmsKeyArn &&
      argument(
        'encryptionKey',
        language.importedKey(quotedLiteral(`${tableIdOf(model)}Key`), quotedLiteral(kmsKeyArn)),
      ),
    comments && language.comment(REMOVAL_NOTES[removalPolicy]),
    argument('removalPolicy', language.removalPolicy(removalPolicy)),
  ];
  // An absent sort key leaves undefined in the list and switched-off comments leave false; both go
  // out here, and the type narrows to strings.
  return lines.filter(line => typeof line === 'string');
}

/**
 * Written as a comment straight above the removal policy, and keyed by the same words.
 */
const REMOVAL_NOTES = {
  RETAIN: 'Keep the table (and its data) when the stack is deleted.',
  DESTROY: 'The table and its data are deleted together with the stack.',
};

/**
 * Needs the model of the table as well, because the billing mode and the fallback for missing
 * capacities are found there.
 */
export function globalIndexArguments(index: InfraIndexModel, model: InfraTableModel, language: CdkLanguage): string[] {
  const { argument } = language;
  return [
    argument('indexName', quotedLiteral(index.name)),
    argument('partitionKey', attributeLiteral(index.partitionKey, language)),
    ...(index.sortKey ? [argument('sortKey', attributeLiteral(index.sortKey, language))] : []),
    ...projectionArguments(index, language),
    ...capacityArguments(model, index, language),
  ];
}

/** A local index has the partition key and the capacity of its table. */
export function localIndexArguments(index: InfraIndexModel, language: CdkLanguage): string[] {
  // The sort key is what sets a local index apart, so this line is always written. The partition
  // key stands in only where the model has no sort key.
  return [
    language.argument('indexName', quotedLiteral(index.name)),
    language.argument('sortKey', attributeLiteral(index.sortKey ?? index.partitionKey, language)),
    ...projectionArguments(index, language),
  ];
}

function projectionArguments({ projectionType, nonKeyAttributes }: InfraIndexModel, { argument }: CdkLanguage) {
  const projection = argument('projectionType', `dynamodb.ProjectionType.${projectionType}`);
  if (projectionType !== 'INCLUDE') return [projection];
  // Extra attributes may be listed only with INCLUDE; KEYS_ONLY and ALL already settle what is
  // projected.
  return [projection, argument('nonKeyAttributes', quotedList(nonKeyAttributes))];
}

/**
 * The owner is the table itself or one of its indexes. Where a table has 20 read units and no
 * write units and its index has 3 read units, the index gets 3 and the default of 5. A table that
 * is paid by request gets no lines at all.
 */
function capacityArguments(
  model: InfraTableModel,
  owner: InfraTableModel | InfraIndexModel,
  { argument }: CdkLanguage,
): string[] {
  const units = capacityUnits(model, owner);
  return units ? [argument('readCapacity', units.read), argument('writeCapacity', units.write)] : [];
}

function attributeLiteral({ name, type }: InfraAttribute, { attribute }: CdkLanguage): string {
  return attribute(quotedLiteral(name), `dynamodb.AttributeType.${ATTRIBUTE_TYPES[type]}`);
}
