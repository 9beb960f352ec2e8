/*
 * Lists the table exports and imports of a region, page after page, until an answer has no further
 * token. Both listings share `readPages` and hand it a function that brings their own answer into
 * one page shape. Exports are then described one by one, at most ten at a time, while imports stay
 * as the list gives them.
 */
import type { DynamoDB } from '@aws-sdk/client-dynamodb';
import pLimit from 'p-limit';
import type { ExportDescription, ImportSummary } from '../../../../shared/protocol/transfer';

const JOBS_PER_PAGE = 25;
const MAX_PAGES = 100;
const DESCRIBED_AT_ONCE = 10;

interface Page<Job> {
  jobs: Job[] | undefined;
  next: string | undefined;
}

/** Every export of the region, each as `describeExport` gives it. */
export async function listAllExports(client: DynamoDB): Promise<ExportDescription[]> {
  const summaries = await readPages('export', async NextToken => {
    const answer = await client.listExports({ MaxResults: JOBS_PER_PAGE, NextToken });
    return { jobs: answer.ExportSummaries, next: answer.NextToken };
  });
  return pLimit(DESCRIBED_AT_ONCE).map(summaries, async summary => {
    // A failed description becomes undefined here, so that one export does not fail the whole
    // list.
    const answer = await client.describeExport({ ExportArn: summary.ExportArn }).catch(() => undefined);
    // What is known from the list is better than nothing.
    return answer?.ExportDescription ?? summary;
  });
}

export async function listAllImports(client: DynamoDB): Promise<{ ImportSummaryList: ImportSummary[] }> {
  const ImportSummaryList = await readPages('import', async NextToken => {
    const answer = await client.listImports({ PageSize: JOBS_PER_PAGE, NextToken });
    return { jobs: answer.ImportSummaryList, next: answer.NextToken };
  });
  return { ImportSummaryList };
}

async function readPages<Job>(kind: string, readPage: (token?: string) => Promise<Page<Job>>): Promise<Job[]> {
  const found: Job[] = [];
  const tokens = new Set<string>();
  for (let page = 0, token: string | undefined; page < MAX_PAGES; page++) {
    const { jobs = [], next } = await readPage(token);
    found.push(...jobs);
    if (!next) return found;
    // A token seen before would lead round the same pages, adding their jobs again.
    if (tokens.has(next)) throw new Error(`DynamoDB returned a repeated ${kind} pagination token.`);
    tokens.add(next);
    token = next;
  }
  // Reached when page 100 still names a next one: 100 pages of up to 25 jobs make 2,500.
  throw new Error(`Stopped listing ${kind}s after 2,500 jobs`);
}
