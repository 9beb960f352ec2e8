import type { TableWork } from '../../shared/protocol/tables';
import { parseTablePath } from '../../shared/text/tablePath';
import { platform } from '../platform';
import { keepPage } from '../utils/keepPage';
import { randomId } from '../utils/randomId';
import { notifyWarning } from './Notifications';

/** By this page. */
const begun = new Set<string>();

/**
 * For work that changes a table step by step, until the returned function is called: the browser asks before the page
 * goes, and when it goes all the same, the next page tells the user. Must come before the first change is sent.
 */
export function beginTableWork(kind: TableWork['kind'], tablePath: string): () => void {
  const work: TableWork = { id: randomId(2), kind, tablePath };
  begun.add(work.id);
  platform.channelClient.send('TABLE_WORK', work);
  const releasePage = keepPage();
  return () => {
    releasePage();
    platform.channelClient.send('TABLE_WORK', { ...work, isOver: true });
  };
}

/** Does such work from its beginning to its end. */
export async function doTableWork<Result>(
  kind: TableWork['kind'],
  tablePath: string,
  work: () => Promise<Result>,
): Promise<Result> {
  const end = beginTableWork(kind, tablePath);
  try {
    return await work();
  } finally {
    end();
  }
}

/** Tells once of work that an earlier page has left. */
export function notifyLeftWork(work: TableWork): void {
  if (begun.has(work.id)) return;
  platform.channelClient.send('TABLE_WORK', { ...work, isOver: true });
  const { tableName } = parseTablePath(work.tablePath);
  notifyWarning(`Sorvanta ended or was reloaded during ${LEFT_WORK[work.kind](tableName)}`);
}

const LEFT_WORK: Record<TableWork['kind'], (table: string) => string> = {
  copy: table => `a copy into ${table}. Some items may be missing there; copying them again adds them.`,
  import: table => `an import into ${table}. Some items may be missing there; importing the file again adds them.`,
  truncation: table => `the truncation of ${table}. Some items may still be there; truncating it again removes them.`,
  statements: table =>
    `PartiQL statements for ${table}. Some of them may have been carried out and others not: look before you run them again.`,
  script: table =>
    `a script for ${table}. Some of its changes may have been made and others not: look before you run it again.`,
  settings: table =>
    `a change of the settings of ${table}. Some of its steps may have been carried out and others not: look at the settings before you save them again.`,
  operation: table => `an operation on ${table}. It may have been carried out: look before you run it again.`,
};
