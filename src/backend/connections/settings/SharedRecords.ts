import { randomUUID } from 'node:crypto';
import { mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import writeFileAtomic from 'write-file-atomic';
import { logger } from '../../logging/logger';
import { membersOf } from '../foreignData';

type Records = ReadonlyMap<string, unknown>;

/** More files than this are put together when they are read. */
const MAX_FILES = 20;

/** Of the records that are kept then: enough for 50 profiles with every region of AWS. */
const MAX_RECORDS = 2000;

/** The time of writing in milliseconds, and what tells two writes of one moment apart. */
const FILE_NAME = /^(\d{13})-[0-9a-f-]{36}\.json$/;

/**
 * Records by key, in a directory that several instances of the program use at the same time. Each write makes a file
 * that nobody changes later, so no instance takes away what another one stored. The latest record of a key counts.
 */
export class SharedRecords {
  constructor(private readonly locate: () => string) {}

  /** All records, the oldest first. */
  async read(attempts = 3): Promise<Map<string, unknown>> {
    const names = await this.#fileNames();
    const files = await Promise.all(names.map(name => readRecords(join(this.locate(), name))));
    // Another instance has just put files together: what is missing now lies in a new one.
    if (files.includes(undefined) && attempts > 1) return this.read(attempts - 1);
    const records = new Map<string, unknown>();
    for (const [key, value] of files.flatMap(file => [...(file ?? [])])) {
      records.delete(key);
      records.set(key, value);
    }
    if (names.length > MAX_FILES) await this.#replace(names, records);
    return records;
  }

  async add(records: Records, time = Date.now()): Promise<void> {
    await mkdir(this.locate(), { recursive: true, mode: 0o700 });
    const path = join(this.locate(), `${time}-${randomUUID()}.json`);
    // A loss of power may cost the file. Waiting for the disk would cost every start more.
    await writeFileAtomic(path, JSON.stringify(Object.fromEntries(records)), { mode: 0o600, fsync: false });
  }

  async clear(): Promise<void> {
    await this.#remove(await this.#fileNames());
  }

  async #replace(names: readonly string[], records: Records): Promise<void> {
    // As old as its newest part, or it would count more than what others write meanwhile.
    const [, time] = FILE_NAME.exec(names.at(-1) ?? '') ?? [];
    await this.add(new Map([...records].slice(-MAX_RECORDS)), Number(time));
    await this.#remove(names);
  }

  async #remove(names: readonly string[]): Promise<void> {
    await Promise.all(names.map(name => rm(join(this.locate(), name), { force: true })));
  }

  /** The oldest first. */
  async #fileNames(): Promise<string[]> {
    const names = await readdir(this.locate()).catch(ignoreMissing);
    return (names ?? []).filter(name => FILE_NAME.test(name)).sort();
  }
}

/** Returns undefined for a file that is gone. A damaged one holds nothing. */
async function readRecords(path: string): Promise<Records | undefined> {
  const text = await readFile(path, 'utf8').catch(ignoreMissing);
  if (text === undefined) return undefined;
  try {
    return new Map(Object.entries(membersOf(JSON.parse(text))));
  } catch {
    logger.warn('Ignored a damaged file', path);
    return new Map();
  }
}

function ignoreMissing(error: NodeJS.ErrnoException): undefined {
  if (error.code !== 'ENOENT') throw error;
}
