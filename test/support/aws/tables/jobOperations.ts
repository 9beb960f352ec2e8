/*
 * Answers export and import requests from two in-memory lists of jobs. Starting a job looks up or
 * creates the table through the shared table operations and records the job as in progress.
 * Describing a job completes it, while listing leaves its state alone, so a job stays in progress
 * in listings until it has been described.
 */
import { randomUUID } from 'node:crypto';
import { AwsError } from '../AwsError';
import type { Members } from '../awsCall';
import { pageOf } from '../paging';
import type { LocalTables } from './LocalTables';
import type { TableOperation } from './TableEngine';

/** The jobs between tables and S3. They move no data, and are done as soon as somebody asks for their state. */
export function jobOperations(tables: LocalTables): Record<string, TableOperation> {
  const exports = new JobList('Export');
  const imports = new JobList('Import');
  return {
    ExportTableToPointInTime: async input => ({
      ExportDescription: await exports.start(input, async () => {
        // Keeps what follows ":table/": an ARN ending in ":table/Orders" gives "Orders".
        const TableName = String(input.TableArn).replace(/^.*:table\//, '');
        // Fails for an unknown table, and then no export is recorded.
        const { Table } = await tables.run('DescribeTable', { TableName });
        const { TableArn, ItemCount, TableSizeBytes: BilledSizeBytes } = Table as Members;
        return {
          ExportArn: `${TableArn}/export/${randomUUID()}`,
          ExportType: 'FULL_EXPORT',
          ItemCount,
          BilledSizeBytes,
        };
      }),
    }),
    DescribeExport: ({ ExportArn }) => ({ ExportDescription: exports.finish(ExportArn) }),
    ListExports: ({ MaxResults, NextToken }) => {
      const { jobs, ...more } = exports.page(MaxResults, NextToken);
      const summaries = jobs.map(({ ExportArn, ExportStatus, ExportType }) => ({
        ExportArn,
        ExportStatus,
        ExportType,
      }));
      return { ExportSummaries: summaries, ...more };
    },
    ImportTable: async input => ({
      ImportTableDescription: await imports.start(input, async () => {
        // The table is really created, though no items are loaded into it.
        const { TableDescription } = await tables.run('CreateTable', input.TableCreationParameters as Members);
        const { TableArn, TableId } = TableDescription as Members;
        return { ImportArn: `${TableArn}/import/${randomUUID()}`, TableArn, TableId };
      }),
    }),
    DescribeImport: ({ ImportArn }) => ({ ImportTableDescription: imports.finish(ImportArn) }),
    ListImports: ({ PageSize, NextToken }) => {
      const { jobs, ...more } = imports.page(PageSize, NextToken);
      return { ImportSummaryList: jobs, ...more };
    },
  };
}

/**
 * One list serves both kinds: the kind is the prefix of the field names, such as ExportArn and
 * ExportStatus, and of the error for an unknown job.
 */
class JobList {
  readonly #jobs: Members[] = [];

  constructor(private readonly kind: 'Export' | 'Import') {}

  /** A request that is sent again with its token finds the job that it started. */
  async start(input: Members, create: () => Promise<Members>): Promise<Members> {
    const { ClientToken: token } = input;
    // Without the check for undefined, a request without a token would match any earlier job that
    // had none either.
    const known = this.#jobs.find(job => token !== undefined && job.ClientToken === token);
    if (known) return known;
    // The created fields come after the input and win over it where both have one, such as
    // TableArn. The job is stored only after creation succeeds, so a failed request can be sent
    // again with the same token.
    const job = { ...input, ...(await create()), [`${this.kind}Status`]: 'IN_PROGRESS', StartTime: Date.now() / 1000 };
    this.#jobs.push(job);
    return job;
  }

  finish(arn: unknown): Members {
    const job = this.#jobs.find(candidate => candidate[`${this.kind}Arn`] === arn);
    if (!job) throw new AwsError(`${this.kind}NotFoundException`, `${this.kind} not found: ${arn}`);
    job[`${this.kind}Status`] = 'COMPLETED';
    // Describing a job again keeps its first end time.
    job.EndTime ??= Date.now() / 1000;
    return job;
  }

  /**
   * The token is a position in the list, written as a string; without one the page starts at 0.
   * The page size defaults to 25.
   */
  page(limit: unknown, token: unknown): { jobs: Members[]; NextToken?: string } {
    const { page, next } = pageOf(this.#jobs, Number(token ?? 0), Number(limit ?? 25));
    return { jobs: page, ...(next && { NextToken: String(next) }) };
  }
}
