/*
 * Gives tests a complete settings snapshot of one table, so that they state just the facts they
 * are about. The defaults agree with each other: the ARN, the replica region and the table name
 * describe the same table.
 */
import type { TableSettingsSnapshot } from '../../src/shared/protocol/tableSettings';

/** The settings of an on-demand table at AWS, with everything available and nothing switched on. */
export function settingsSnapshot(facts: Partial<TableSettingsSnapshot> = {}): TableSettingsSnapshot {
  // The facts are spread last and one level deep: { tags: { available: false, tags: [] } }
  // replaces the whole tags entry, and nothing of the default entry is merged in. A key passed as
  // undefined also overrides its default.
  return {
    tableName: 'orders',
    tableArn: 'arn:aws:dynamodb:eu-west-1:111122223333:table/orders',
    tableStatus: 'ACTIVE',
    billingMode: 'PAY_PER_REQUEST',
    tableClass: 'STANDARD',
    table: { status: 'ACTIVE', onDemandThroughput: {}, warmThroughput: {}, provisionedThroughput: {} },
    globalSecondaryIndexes: [],
    quota: { read: 40_000, write: 40_000, source: 'service-quotas' },
    transport: 'aws-sdk',
    features: {
      tableClass: { available: true },
      onDemandThroughput: { available: true },
      warmThroughput: { available: true },
      globalSecondaryIndexes: { available: true },
    },
    attributeDefinitions: [{ name: 'id', type: 'S' }],
    indexes: { global: [], local: [] },
    deletionProtection: { available: true, enabled: false },
    streams: { available: true, enabled: false },
    timeToLive: { available: true, status: 'DISABLED' },
    pointInTimeRecovery: { available: true, status: 'DISABLED' },
    replicas: { available: true, region: 'eu-west-1', replicas: [], regionChoices: ['eu-west-2', 'eu-west-3'] },
    tags: { available: true, tags: [] },
    resourcePolicy: { available: true },
    ...facts,
  };
}
