/*
 * Keeps backups and recovery switches in memory, for as long as the returned operations live.
 * Creating a backup stores the table's record and items under a new ARN; describing, deleting and
 * restoring look it up there and fail alike when it is unknown. A restore works from that stored
 * copy alone, so it doesn't need the source table any more. Point-in-time recovery keeps just the
 * time at which it was switched on.
 */
import { randomUUID } from 'node:crypto';
import { AwsError } from '../AwsError';
import type { Members } from '../awsCall';
import { pageOf } from '../paging';
import type { Item, TableRecord } from './dynalite';
import type { LocalTables } from './LocalTables';
import type { TableOperation } from './TableEngine';

interface Backup {
  /**
   * Its status changes in place, from CREATING to AVAILABLE, once a listing has included the
   * backup.
   */
  details: Members & { BackupArn: string };
  table: TableRecord;
  items: Item[];
}

/** Backups that a user makes and restores, and point-in-time recovery as a switch. */
export function backupOperations(tables: LocalTables): Record<string, TableOperation> {
  const backups = new Map<string, Backup>();
  // Start times in seconds by table id, not by name, so a table with a new id under an old name
  // starts disabled. No entry means disabled.
  const recoveryStarts = new Map<unknown, number>();

  function backupOf({ BackupArn }: Members): Backup {
    const backup = backups.get(String(BackupArn));
    if (backup) return backup;
    throw new AwsError('BackupNotFoundException', `Backup not found: ${BackupArn}`);
  }

  async function recoveryOf({ TableName }: Members): Promise<Members> {
    const start = recoveryStarts.get((await tables.engine.table(String(TableName))).TableId);
    // Without a start this is undefined, and spreading it below adds no times. The latest time is
    // the moment of asking.
    const times = start && { EarliestRestorableDateTime: start, LatestRestorableDateTime: Date.now() / 1000 };
    const PointInTimeRecoveryDescription = { PointInTimeRecoveryStatus: start ? 'ENABLED' : 'DISABLED', ...times };
    return {
      ContinuousBackupsDescription: { ContinuousBackupsStatus: 'ENABLED', PointInTimeRecoveryDescription },
    };
  }

  return {
    CreateBackup: async ({ TableName, BackupName }) => {
      const table = await tables.engine.table(String(TableName));
      const items = await tables.read(() => tables.engine.items(table.TableName));
      const details = {
        BackupArn: `${table.TableArn}/backup/${randomUUID()}`,
        BackupName,
        BackupSizeBytes: JSON.stringify(items).length,
        BackupStatus: 'CREATING',
        BackupType: 'USER',
        BackupCreationDateTime: Date.now() / 1000,
      };
      backups.set(details.BackupArn, { details, table, items });
      return { BackupDetails: details };
    },
    ListBackups: ({ TableName, Limit, ExclusiveStartBackupArn }) => {
      // The spread copies the details before their status changes below, so the first listing of a
      // backup still says CREATING and the next one AVAILABLE.
      const summaries = [...backups.values()]
        .filter(({ table }) => TableName === undefined || table.TableName === TableName)
        .map(({ details, table }) => ({ TableName: table.TableName, TableArn: table.TableArn, ...details }));
      // Without a start ARN nothing is found, and -1 + 1 gives position 0. If the ARN is that of
      // the third backup, 2 + 1 starts at the fourth.
      const start = summaries.findIndex(({ BackupArn }) => BackupArn === ExclusiveStartBackupArn) + 1;
      const { page, next } = pageOf(summaries, start, Number(Limit ?? 100));
      // As in AWS, a new backup is not ready at once.
      for (const { BackupArn } of page) backupOf({ BackupArn }).details.BackupStatus = 'AVAILABLE';
      return { BackupSummaries: page, ...(next && { LastEvaluatedBackupArn: page.at(-1)?.BackupArn }) };
    },
    DescribeBackup: input => describe(backupOf(input)),
    DeleteBackup: input => {
      // Looked up first, so that an unknown ARN is refused and the answer can still describe the
      // backup after its removal.
      const backup = backupOf(input);
      backups.delete(backup.details.BackupArn);
      return describe(backup);
    },
    RestoreTableFromBackup: async input => {
      const { table, items } = backupOf(input);
      const TableName = String(input.TargetTableName);
      // The table has to exist before the items can be put into it. The target name is added here,
      // because the definition carries none.
      const created = await tables.run('CreateTable', { ...definitionOf(table), TableName });
      for (const Item of items) await tables.run('PutItem', { TableName, Item });
      return created;
    },
    DescribeContinuousBackups: recoveryOf,
    UpdateContinuousBackups: async input => {
      const { TableId } = await tables.engine.table(String(input.TableName));
      const { PointInTimeRecoveryEnabled: isEnabled } = input.PointInTimeRecoverySpecification as Members;
      if (isEnabled) recoveryStarts.set(TableId, Date.now() / 1000);
      else recoveryStarts.delete(TableId);
      return recoveryOf(input);
    },
  };
}

function describe({ details, table }: Backup): Members {
  const { TableName, TableArn, TableId, KeySchema } = table;
  return {
    BackupDescription: { BackupDetails: details, SourceTableDetails: { TableName, TableArn, TableId, KeySchema } },
  };
}

/** What CreateTable needs to make the same table again. */
function definitionOf({ AttributeDefinitions, KeySchema, ...table }: TableRecord): Members {
  const indexes = (['GlobalSecondaryIndexes', 'LocalSecondaryIndexes'] as const).flatMap(kind => {
    // Index records also hold state such as their status, so just the parts that define an index
    // are picked.
    const definitions = table[kind]?.map(({ IndexName, KeySchema, Projection }) => ({
      IndexName,
      KeySchema,
      Projection,
    }));
    // A kind of index that the table lacks yields no entry, so its key is left out instead of
    // being undefined.
    return definitions ? [[kind, definitions] as const] : [];
  });
  return { AttributeDefinitions, KeySchema, BillingMode: 'PAY_PER_REQUEST', ...Object.fromEntries(indexes) };
}
