/*
 * Wraps the plain table operations so that updates of a table or its time to live seem to take a
 * while. A successful update goes to the engine at once, then stores a made-up answer under the
 * table's name. Later describe calls get that answer until its reads are used up, after which they
 * reach the engine again. Table updates and time-to-live updates are counted apart, so reading one
 * doesn't settle the other.
 */
import { AwsError } from '../AwsError';
import type { Members } from '../awsCall';
import { pageOf } from '../paging';
import type { IndexRecord, TableRecord } from './dynalite';
import type { TableOperation } from './TableEngine';

type Run = (operation: string, input: Members) => Promise<Members>;

const TAGS_PER_PAGE = 10;

/**
 * What AWS makes of changes of whole tables: each shows after some reads, and until then the table takes no other.
 * Tags come in pages.
 */
export function administrationOperations(run: Run, settleAfterReads: number): Record<string, TableOperation> {
  const tables = new Transitions(settleAfterReads);
  const timesToLive = new Transitions(settleAfterReads);
  return {
    UpdateTable: async input => {
      const name = String(input.TableName);
      if (tables.isChanging(name)) {
        const message = `Attempt to change a resource which is still in use: Table is being updated: ${name}`;
        throw new AwsError('ResourceInUseException', message);
      }
      // Must run before the update: the interim answer is built from the table as it was, so an
      // index being deleted can still be shown. It calls the engine directly and so uses up no
      // read.
      const { Table: before } = await run('DescribeTable', input);
      const updated = await run('UpdateTable', input);
      // Begins only after the update has succeeded, so a refused update leaves nothing to settle.
      tables.begin(name, { Table: whileUpdating(before as TableRecord, input) });
      return updated;
    },
    DeleteTable: async input => {
      const deleted = await run('DeleteTable', input);
      // Without this, a new table of the same name would first show the old one's interim state.
      for (const transitions of [tables, timesToLive]) transitions.end(String(input.TableName));
      return deleted;
    },
    DescribeTable: async input => tables.read(String(input.TableName)) ?? run('DescribeTable', input),
    UpdateTimeToLive: async input => {
      const { Enabled, AttributeName } = input.TimeToLiveSpecification as { Enabled: boolean; AttributeName: string };
      const updated = await run('UpdateTimeToLive', input);
      const TimeToLiveStatus = Enabled ? 'ENABLING' : 'DISABLING';
      timesToLive.begin(String(input.TableName), { TimeToLiveDescription: { TimeToLiveStatus, AttributeName } });
      return updated;
    },
    DescribeTimeToLive: async input => timesToLive.read(String(input.TableName)) ?? run('DescribeTimeToLive', input),
    ListTagsOfResource: async ({ NextToken = '0', ...input }) => {
      const { Tags } = await run('ListTagsOfResource', input);
      // The token is a position in the full tag list, which is fetched again for each page.
      const { page, next } = pageOf(Tags as Members[], Number(NextToken), TAGS_PER_PAGE);
      return { Tags: page, ...(next && { NextToken: String(next) }) };
    },
  };
}

/** What reads show in place of the truth while something changes. */
class Transitions {
  readonly #running = new Map<string, { shown: Members; readsLeft: number }>();

  constructor(private readonly reads: number) {}

  begin(name: string, shown: Members): void {
    // With zero reads nothing is stored, and changes show at once.
    if (this.reads > 0) this.#running.set(name, { shown, readsLeft: this.reads });
  }

  end(name: string): void {
    this.#running.delete(name);
  }

  isChanging(name: string): boolean {
    return this.#running.has(name);
  }

  read(name: string): Members | undefined {
    const running = this.#running.get(name);
    if (!running) return undefined;
    // With two reads to settle, the count goes 2, 1, 0: both reads get the interim answer, and the
    // third finds no entry.
    running.readsLeft -= 1;
    if (running.readsLeft === 0) this.end(name);
    return running.shown;
  }
}

function whileUpdating(before: TableRecord, { GlobalSecondaryIndexUpdates: updates = [] }: Members): Members {
  const changes = updates as { Create?: IndexRecord; Delete?: { IndexName: string } }[];
  // Updates that delete nothing leave undefined here, which matches no index name.
  const deleted = changes.map(change => change.Delete?.IndexName);
  const created = changes.flatMap(({ Create: index }) =>
    index ? [{ ...index, IndexStatus: 'CREATING', Backfilling: true }] : [],
  );
  const kept = (before.GlobalSecondaryIndexes ?? []).map(index =>
    deleted.includes(index.IndexName) ? { ...index, IndexStatus: 'DELETING' } : index,
  );
  const indexes = [...kept, ...created];
  return { ...before, TableStatus: 'UPDATING', ...(indexes.length > 0 && { GlobalSecondaryIndexes: indexes }) };
}
