/*
 * Creates, changes and deletes tables on top of a library that handles only some of their
 * settings. The library does its part first. Then the code waits until the table and its indexes
 * are active, adds the remaining settings and index changes to a copy of the table record and
 * saves that. Index entries are written to and removed from the store directly. Deletion answers
 * only once the table can no longer be found.
 */
import { AwsError, validationError } from '../AwsError';
import type { Members } from '../awsCall';
import { called, type IndexRecord, type TableRecord } from './dynalite';
import type { TableEngine } from './TableEngine';
import { updateIndexes } from './TableJournal';

/** Settings that the library knows nothing of: kept as given, and shown by DescribeTable. */
const KEPT_SETTINGS = ['DeletionProtectionEnabled', 'OnDemandThroughput'];

interface IndexUpdate {
  Create?: IndexRecord;
  Delete?: { IndexName: string };
  Update?: Members & { IndexName: string };
}

interface ReplicaUpdate {
  Create?: { RegionName: string };
  Delete?: { RegionName: string };
}

export async function createTable(engine: TableEngine, input: Members): Promise<Members> {
  await engine.run('CreateTable', input);
  const table = await settled(engine, String(input.TableName));
  // The order of the spreads counts: protection is off unless the input says otherwise.
  const created: TableRecord = { ...table, DeletionProtectionEnabled: false, ...keptSettings(table, input) };
  await engine.saveTable(created);
  if (Array.isArray(input.Tags) && input.Tags.length > 0) {
    await engine.run('TagResource', { ResourceArn: table.TableArn, Tags: input.Tags });
  }
  // The saved record is already active, and only the answer says CREATING, as DynamoDB's does. A
  // client that waits for the table is done at its first look.
  return { TableDescription: { ...created, TableStatus: 'CREATING' } };
}

export async function updateTable(engine: TableEngine, input: Members): Promise<Members> {
  const name = String(input.TableName);
  const updates = (input.GlobalSecondaryIndexUpdates ?? []) as IndexUpdate[];
  // Of the index updates only those of provisioned throughput go to the library. Creating and
  // deleting indexes happens further down.
  const throughputUpdates = updates.filter(update => update.Update?.ProvisionedThroughput);
  if (input.BillingMode || input.ProvisionedThroughput || throughputUpdates.length > 0) {
    await engine.run('UpdateTable', { ...input, GlobalSecondaryIndexUpdates: throughputUpdates });
  }
  const table = await settled(engine, name);
  const changed: TableRecord = { ...table, ...keptSettings(table, input) };
  const defined = new Set(table.AttributeDefinitions.map(({ AttributeName }) => AttributeName));
  const named = (input.AttributeDefinitions ?? []) as TableRecord['AttributeDefinitions'];
  // The input may repeat known attributes, so only new names are added: order and line, with order
  // and sku given, become order, line and sku.
  changed.AttributeDefinitions = [
    ...table.AttributeDefinitions,
    ...named.filter(({ AttributeName }) => !defined.has(AttributeName)),
  ];
  // The updates work one after another on the same record, which is saved once after the last. An
  // update that throws skips that save.
  for (const update of updates) {
    if (update.Create) await addIndex(engine, changed, update.Create);
    if (update.Delete) await removeIndex(engine, changed, update.Delete.IndexName);
    if (update.Update) changeIndex(changed, update.Update);
  }
  await engine.saveTable(changed);
  return { TableDescription: { ...changed, TableStatus: 'UPDATING' } };
}

export async function deleteTable(engine: TableEngine, input: Members): Promise<Members> {
  const name = String(input.TableName);
  const table = await engine.table(name);
  // Must come before the library is called, since nothing here could bring the table back.
  if (table.DeletionProtectionEnabled) {
    throw validationError(
      'Resource cannot be deleted as it is currently protected against deletion. Disable deletion protection first.',
    );
  }
  const deleted = await engine.run('DeleteTable', input);
  // The library may still be removing the table when it answers. Waiting lets a caller create one
  // of the same name straight away.
  while (await exists(engine, name)) await nextTurn();
  return deleted;
}

function keptSettings(table: TableRecord, input: Members): Members {
  // Asks whether the name is present, not whether its value is truthy. Otherwise
  // DeletionProtectionEnabled: false would be lost and protection could never be turned off.
  const kept: Members = Object.fromEntries(
    KEPT_SETTINGS.filter(name => name in input).map(name => [name, input[name]]),
  );
  if (input.TableClass) kept.TableClassSummary = { TableClass: input.TableClass };
  if (input.WarmThroughput) kept.WarmThroughput = { ...(input.WarmThroughput as Members), Status: 'ACTIVE' };
  if (input.ReplicaUpdates) kept.Replicas = replicasAfter(table, input.ReplicaUpdates as ReplicaUpdate[]);
  if (input.StreamSpecification) Object.assign(kept, streamSettings(table, input.StreamSpecification as Members));
  return kept;
}

/**
 * The member set to undefined is needed: spread over the table it replaces the old specification,
 * which would stay if the member were left out.
 */
function streamSettings(table: TableRecord, specification: Members): Members {
  // A table without a stream shows no specification, but still the name of its last stream.
  if (!specification.StreamEnabled) return { StreamSpecification: undefined };
  // Each time a stream is turned on it gets the current time as its label, and with it another
  // ARN.
  const label = new Date().toISOString().replace('Z', '');
  return {
    StreamSpecification: specification,
    LatestStreamLabel: label,
    LatestStreamArn: `${table.TableArn}/stream/${label}`,
  };
}

function replicasAfter(table: TableRecord, updates: ReplicaUpdate[]): Members[] {
  const deleted = updates.map(update => update.Delete?.RegionName);
  // Deletions apply to the replicas that were there before, and new ones follow at the end. With
  // eu-west-1 and us-east-1 stored, deleting us-east-1 and creating ap-south-1 leaves eu-west-1
  // and ap-south-1.
  const kept = ((table.Replicas ?? []) as Members[]).filter(
    ({ RegionName: region }) => !deleted.includes(String(region)),
  );
  const created = updates.flatMap(({ Create: replica }) => (replica ? [{ ...replica, ReplicaStatus: 'ACTIVE' }] : []));
  return [...kept, ...created];
}

/**
 * Provisioned throughput is missing here because updateTable has already passed it to the library.
 * An unknown index name changes nothing.
 */
function changeIndex(table: TableRecord, { IndexName: name, ...change }: Members): void {
  const index = table.GlobalSecondaryIndexes?.find(candidate => candidate.IndexName === name);
  if (!index) return;
  if (change.OnDemandThroughput) index.OnDemandThroughput = change.OnDemandThroughput;
  if (change.WarmThroughput) index.WarmThroughput = { ...change.WarmThroughput, Status: 'ACTIVE' };
}

async function addIndex(engine: TableEngine, table: TableRecord, index: IndexRecord): Promise<void> {
  const indexes = table.GlobalSecondaryIndexes ?? [];
  if (indexes.some(other => other.IndexName === index.IndexName)) {
    throw validationError(`Attempting to create an index which already exists: ${index.IndexName}`);
  }
  // The zero throughput is only a default that the given index can replace, while the members
  // after the spread replace whatever it brings.
  const added: IndexRecord = {
    ProvisionedThroughput: { ReadCapacityUnits: 0, WriteCapacityUnits: 0 },
    ...index,
    IndexArn: `${table.TableArn}/index/${index.IndexName}`,
    IndexStatus: 'ACTIVE',
    IndexSizeBytes: 0,
    ItemCount: 0,
  };
  table.GlobalSecondaryIndexes = [...indexes, added];
  // A view of the table with the new index alone, so that filling it does not write to the indexes
  // that already have their entries.
  const onlyThisIndex = { ...table, GlobalSecondaryIndexes: [added], LocalSecondaryIndexes: [] };
  for (const item of await engine.items(table.TableName)) {
    // With no earlier state, each stored item is treated as if it had just been inserted.
    await called<void>(callback => updateIndexes(engine.store, onlyThisIndex, undefined, item, callback));
  }
}

async function removeIndex(engine: TableEngine, table: TableRecord, name: string): Promise<void> {
  const indexes = table.GlobalSecondaryIndexes ?? [];
  if (!indexes.some(index => index.IndexName === name)) {
    throw new AwsError('ResourceNotFoundException', `Requested resource not found: Index: ${name} not found`);
  }
  const remaining = indexes.filter(index => index.IndexName !== name);
  // When the last index goes, the member goes with it instead of staying as an empty list.
  if (remaining.length > 0) table.GlobalSecondaryIndexes = remaining;
  else delete table.GlobalSecondaryIndexes;
  // An attribute stays defined only while the table or one of its remaining indexes has it as a
  // key. Removing an index on sku from a table keyed by order and line drops sku.
  const keys = [table, ...remaining, ...(table.LocalSecondaryIndexes ?? [])].flatMap(({ KeySchema }) => KeySchema);
  table.AttributeDefinitions = table.AttributeDefinitions.filter(({ AttributeName: attribute }) =>
    keys.some(key => key.AttributeName === attribute),
  );
  await called<void>(callback => engine.store.deleteIndexDb('Global', table.TableName, name, callback));
}

/** The library sets the final state in a later turn, with the table as it was before: changes have to wait for it. */
async function settled(engine: TableEngine, name: string): Promise<TableRecord> {
  for (;;) {
    const table = await engine.table(name);
    // An index has a state of its own and can lag behind its table.
    const states = [table.TableStatus, ...(table.GlobalSecondaryIndexes ?? []).map(index => index.IndexStatus)];
    if (states.every(state => state === 'ACTIVE')) return table;
    await nextTurn();
  }
}

async function exists(engine: TableEngine, name: string): Promise<boolean> {
  try {
    await engine.table(name);
    return true;
  } catch {
    // Any failed lookup counts as gone and ends the wait in deleteTable.
    return false;
  }
}

function nextTurn(): Promise<void> {
  // setImmediate gives timers and I/O a chance to run. Waiting on resolved promises alone could
  // keep them from running, and the loops here would then never see a change.
  return new Promise(resolve => setImmediate(resolve));
}
