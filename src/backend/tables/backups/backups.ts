/*
 * Lists, creates, restores and deletes backups of one DynamoDB table. The three changes check
 * their texts first, so a bad name or ARN is refused before a request goes out, and then use the
 * client that clientOf makes; reading goes through the table's own sdk. Creation and deletion
 * finish by reading the list again, and a failure of that reading does not undo their success.
 * Other failures are thrown to the caller.
 */
import type * as aws from '@aws-sdk/client-dynamodb';
import type { BackupSummary } from '../../../shared/protocol/tableTools';
import { defaultRestoreName, validateBackupName } from '../../../shared/text/backupNames';
import { controlPlaneError, validationError } from '../../../shared/text/controlPlaneError';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { logger } from '../../logging/logger';
import { controlPlaneClient } from '../controlPlaneClient';
import { isoTime } from '../isoTime';
import { requireOpenedTable } from '../items/requireSameTable';

const PAGE_SIZE = 100;
/**
 * With 100 backups to a page, a listing ends after at most 20,000, even if the service kept naming
 * new places to go on from.
 */
const MAX_PAGES = 200;
/**
 * The group captures the table: ".../table/orders/backup/1" gives "orders", on which the check
 * before a deletion relies. Partitions such as aws-cn match too. Without a g flag the pattern
 * keeps no position between calls, so it can be shared.
 */
const ARN = /^arn:aws[a-z-]*:dynamodb:[^:]+:\d{12}:table\/([^/]+)\/backup\/\S+$/i;

/** Gives the newest first. */
export async function listBackups({ sdk, tableName }: DynamoTable): Promise<BackupSummary[]> {
  const backups: BackupSummary[] = [];
  // Holds undefined from the start, so one check ends the loop both after the last page, which
  // names no next start, and when a start comes back a second time.
  const seen = new Set<string | undefined>([undefined]);
  let start: string | undefined;
  for (let page = 0; page < MAX_PAGES; page++) {
    const { BackupSummaries = [], LastEvaluatedBackupArn } = await sdk.listBackups({
      TableName: tableName,
      BackupType: 'ALL',
      Limit: PAGE_SIZE,
      ExclusiveStartBackupArn: start,
    });
    backups.push(...BackupSummaries.map(toSummary));
    if (seen.has(LastEvaluatedBackupArn)) break;
    seen.add(LastEvaluatedBackupArn);
    start = LastEvaluatedBackupArn;
  }
  const timeOf = ({ backupCreationDateTime = '' }: BackupSummary) => backupCreationDateTime;
  // The times are compared as texts. A backup without one counts as '' and so lands at the end.
  return backups.sort((a, b) => (timeOf(a) < timeOf(b) ? 1 : timeOf(a) > timeOf(b) ? -1 : 0));
}

export async function createBackup(table: DynamoTable, name: string) {
  const BackupName = checkName(name, 'Backup name');
  const client = clientOf(table);
  const { BackupDetails } = await client.createBackup({ TableName: table.tableName, BackupName });
  // The backup is taken from the reply to the creation and not from the list, so it is known even
  // if the list comes back undefined.
  return { backup: toSummary(BackupDetails ?? {}), backups: await listAgain(table) };
}

/** Fills a new table, and gives its name. */
export async function restoreBackup(table: DynamoTable, arn: string, target: string, now: Date): Promise<string> {
  const { tableName } = table;
  const BackupArn = checkArn(arn);
  // A blank target falls back to a name made of the table's name and the time. Either way the name
  // must pass the same rules as a backup's name.
  const TargetTableName = checkName(target.trim() || defaultRestoreName(tableName, now), 'Target table name');
  // Compared after trimming, so " orders " is refused for the table orders as well.
  if (TargetTableName === tableName) {
    throw validationError(
      `Target table name must differ from the source table (${tableName}); DynamoDB restores into a new table.`,
    );
  }
  const client = clientOf(table);
  const { TableDescription } = await client.restoreTableFromBackup({ BackupArn, TargetTableName });
  return TableDescription?.TableName ?? TargetTableName;
}

/** Refuses to touch the backup of another table. */
export async function deleteBackup(table: DynamoTable, arn: string): Promise<BackupSummary[] | undefined> {
  const BackupArn = checkArn(arn);
  // A deletion is asked for by ARN alone, which may be that of any table, so the backup is looked
  // up before anything is removed.
  const { BackupDescription } = await table.sdk.describeBackup({ BackupArn });
  if (BackupDescription?.BackupDetails?.BackupArn !== BackupArn) {
    throw controlPlaneError('not-found', `Backup ${BackupArn} was not found.`, { code: 'BackupNotFoundException' });
  }
  // Either source is enough to refuse, and one that is missing is passed over. If the description
  // names no table but the ARN says users, the stranger of orders is "users".
  const sources = [BackupDescription.SourceTableDetails?.TableName, ARN.exec(BackupArn)?.[1]];
  const stranger = sources.find(source => source && source !== table.tableName);
  if (stranger) {
    throw validationError(
      `Backup ${BackupArn} belongs to table ${stranger}, not ${table.tableName}. Refusing to delete it.`,
    );
  }
  await clientOf(table).deleteBackup({ BackupArn });
  return listAgain(table);
}

/** The change has been made by now: it counts even when the new list cannot be read. */
async function listAgain(table: DynamoTable): Promise<BackupSummary[] | undefined> {
  try {
    // The await matters: without it a rejected promise would leave this function before the catch
    // could see it.
    return await listBackups(table);
  } catch (failure) {
    logger.warn('Failed to refresh backups after mutation', table.tableName, failure);
    return undefined;
  }
}

// The page may leave either text out.
function checkName(text = '', label: string): string {
  // The validator sees the text as it came and gives a message if something is wrong; callers get
  // the trimmed form.
  const problem = validateBackupName(text, label);
  if (problem) throw validationError(problem);
  return text.trim();
}

function checkArn(text = ''): string {
  const arn = text.trim();
  if (!arn) throw validationError('A backup ARN is required.');
  if (ARN.test(arn)) return arn;
  throw validationError(
    `"${arn}" is not a DynamoDB backup ARN (expected arn:aws:dynamodb:<region>:<account>:table/<table>/backup/<id>).`,
  );
}

/**
 * Serves entries of a list as well as the details of a new backup. Any member may be absent, hence
 * the defaults for the texts that the page expects.
 */
function toSummary(backup: aws.BackupSummary & Partial<aws.BackupDetails>): BackupSummary {
  return {
    backupArn: backup.BackupArn ?? '',
    backupName: backup.BackupName ?? '',
    backupStatus: backup.BackupStatus ?? 'UNKNOWN',
    backupCreationDateTime: isoTime(backup.BackupCreationDateTime),
    backupSizeBytes: backup.BackupSizeBytes,
    backupType: backup.BackupType,
  };
}

/** Stops when new credentials lead to a table of the same name in another account. */
function clientOf(table: DynamoTable) {
  return controlPlaneClient(table.profile, table.region, { beforeRepeat: () => requireOpenedTable(table) });
}
