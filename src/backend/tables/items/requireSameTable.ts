import type { ItemOperation, TableDetails } from '../../../shared/protocol/tables';
import { isExpiredCredentialsError } from '../../connections/credentials/refresh/isExpiredCredentialsError';
import { runWithCredentialRefresh } from '../../connections/credentials/refresh/runWithCredentialRefresh';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { logger } from '../../logging/logger';
import { NOT_SENT } from './WriteGate';

interface ReachedTable {
  /** Where requests went, and the key that signed them. Another key may belong to another account. */
  reachedBy: string;
  /** In milliseconds since 1970. */
  at: number;
  place: Promise<string | undefined>;
}

const FRESH_MS = 5_000;

const reachedTables = new WeakMap<DynamoTable, ReachedTable>();

/** The places of the tables that the user has opened. */
const openedPlaces = new WeakMap<DynamoTable, string>();

/** Describes a table for a tab. What the user does with it from then on means this very table. */
export async function openTable(table: DynamoTable): ReturnType<typeof locateTable> {
  const located = await locateTable(table);
  openedPlaces.set(table.self, located.place);
  return located;
}

/** Describes a table and tells in which database and account it is. One that is made anew there has the same place. */
async function locateTable(table: DynamoTable): Promise<TableDetails & { place: string }> {
  const reachedBy = reachedByOf(table);
  const { endpointUrl = '' } = table.profile;
  const details = await table.describeTable();
  const place = `${endpointUrl} ${details.Table.TableArn}`;
  reachedTables.set(table.self, { reachedBy, at: Date.now(), place: Promise.resolve(place) });
  return { ...details, place };
}

/** Refuses a change that was made in a table of the same name in another place than the profile reaches now. */
export async function requireSameTable(table: DynamoTable, { place }: ItemOperation): Promise<void> {
  if (await isElsewhere(table, place)) {
    throw refusal(table, 'when this change was made, so nothing was sent. Point it back to make the change there');
  }
}

/** Refuses what the user wants of a table that was opened, when the profile reaches another one by now. */
export async function requireOpenedTable(table: DynamoTable): Promise<void> {
  if (await isElsewhere(table, openedPlaces.get(table.self))) {
    throw refusal(table, 'when it was opened, so this was stopped. Point it back to go on there');
  }
}

async function isElsewhere(table: DynamoTable, place: string | undefined): Promise<boolean> {
  if (place === undefined) return false;
  const isOther = (reached: string | undefined) => reached !== undefined && reached !== place;
  if (!isOther(await reachedPlaceOf(table))) return false;
  // Its keys may have run out since, and the profile may have been pointed back: only a new request brings that out.
  // Many changes may be refused at once.
  if (Date.now() - (reachedTables.get(table.self)?.at ?? 0) < FRESH_MS) return true;
  return runWithCredentialRefresh(table, async () => {
    reachedTables.delete(table.self);
    return isOther(await reachedPlaceOf(table));
  });
}

function refusal({ tableName, profile }: DynamoTable, reason: string): Error {
  const message = `Profile ${profile.name} reached another table ${tableName} than ${reason}, or reload it to see the other table.`;
  return Object.assign(new Error(message), { name: 'NotSentError', code: NOT_SENT });
}

function reachedByOf({ profile, credentials }: DynamoTable): string {
  return `${profile.endpointUrl} ${credentials?.accessKeyId}`;
}

/** Asks only when the key is another than when the table was last described. */
function reachedPlaceOf(table: DynamoTable): Promise<string | undefined> {
  const reachedBy = reachedByOf(table);
  const known = reachedTables.get(table.self);
  if (known?.reachedBy === reachedBy) return known.place;
  const place = locateTable(table).then(
    located => located.place,
    failure => {
      reachedTables.delete(table.self);
      if (isExpiredCredentialsError(failure)) throw failure;
      // Who may write to a table may not always describe it. Whatever else is wrong, the write will tell.
      logger.warn('The place of a table cannot be read', table.tableName, failure);
      return undefined;
    },
  );
  reachedTables.set(table.self, { reachedBy, at: Date.now(), place });
  return place;
}
