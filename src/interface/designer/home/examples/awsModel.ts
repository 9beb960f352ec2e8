/*
 * Supplies what the AWS-style examples have in common: the metadata around a list of tables, the
 * capacity settings of each table, and the conversion of plain items to DynamoDB JSON.
 */
import { type DynamoJson, toDynamoJson } from '../../model';

type Value = string | number;
export type PlainItem = Readonly<Record<string, Value>>;

/** The frame of the models that AWS offers as examples. */
export function awsModel(name: string, description: string, tables: readonly object[]): object {
  // The capacity settings are spread last, so they win over fields of the same name in a table.
  return {
    ModelName: name,
    ModelMetadata: {
      Author: 'Amazon Web Services, Inc.',
      DateCreated: 'Sep 05, 2019, 01:40 PM',
      DateLastModified: 'Feb 21, 2021, 09:12 AM',
      Description: description,
      AWSService: 'Amazon DynamoDB',
      Version: '3.0',
    },
    DataModel: tables.map(table => ({ ...table, ...provisionedCapacity })),
  };
}

const autoScaling = {
  ScalableTargetRequest: {
    MinCapacity: 1,
    MaxCapacity: 10,
    ServiceRole: 'AWSServiceRoleForApplicationAutoScaling_DynamoDBTable',
  },
  ScalingPolicyConfiguration: { TargetValue: 70 },
};

/**
 * Built while the module loads, so `autoScaling` has to be declared above it. The tables share
 * these nested objects, and a change to one would show in the others.
 */
const provisionedCapacity = {
  DataAccess: { MySql: {} },
  BillingMode: 'PROVISIONED',
  ProvisionedCapacitySettings: {
    ProvisionedThroughput: { ReadCapacityUnits: 5, WriteCapacityUnits: 5 },
    AutoScalingRead: autoScaling,
    AutoScalingWrite: autoScaling,
  },
};

export function dynamoItems(items: readonly PlainItem[]): Record<string, DynamoJson>[] {
  return items.map(item =>
    Object.fromEntries(Object.entries(item).map(([name, value]) => [name, toDynamoJson(value)])),
  );
}
