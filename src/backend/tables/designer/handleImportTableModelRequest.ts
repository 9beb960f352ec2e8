/*
 * Turns a live table into a model file for the designer and sends it back as JSON text.
 * `serveTable` finds the table, then `readTableModel` asks for its description, scans items page
 * by page up to the limit and hands both to `toModelFile`. Between these steps progress messages
 * go out under the request's id, and the response follows once `serve` has a model or an error.
 */
import { ScanCommand, type ScanCommandOutput } from '@aws-sdk/client-dynamodb';
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import { readMember } from '../../../shared/text/causes';
import { formatCount } from '../../../shared/text/countOf';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { sendForItems } from '../../connections/table/sendForItems';
import { logger } from '../../logging/logger';
import { serveTable, type TableFinder } from '../requests/serveTable';
import { type JsonItem, toModelFile } from './tableModel';

const DEFAULT_LIMIT = 25;
const MAX_LIMIT = 10_000;

type Report = (message: string, percent: number) => void;

/** Reads the schema and some items of a table, and makes a model file of them. */
export function handleImportTableModelRequest(
  send: SendFunction,
  store: TableFinder,
): Listener<'IMPORT_TABLE_MODEL_REQUEST'> {
  const serve = serveTable('IMPORT_TABLE_MODEL_REQUEST', store, {
    accepts: { limit: 'any', requestId: 'text' },
    echo: ({ requestId, limit }) => ({ requestId, limit: settleLimit(limit) }),
    isRepeatable: true,
    run: async (table, { requestId, limit }) => {
      const report: Report = (message, percent) => send('IMPORT_TABLE_MODEL_PROGRESS', { requestId, message, percent });
      return { model: await readTableModel(table, limit, report) };
    },
    fail: failure => ({
      error: {
        code: String(readMember(failure, 'code') || 'MODEL_IMPORT_FAILED'),
        message: String(readMember(failure, 'message') || 'Failed to infer the table model.'),
      },
    }),
  });
  return async (event, request) => {
    // The limit was echoed by `serve`, but is not part of the response.
    const { limit, ...answer } = await serve(event, request);
    send('IMPORT_TABLE_MODEL_RESPONSE', answer);
  };
}

/**
 * Gives a whole number from 1 to 10,000: 50,000 becomes 10,000, while 0, 2.5 and the text '50' are
 * no usable limits and become 25.
 */
function settleLimit(limit: unknown): number {
  return Number.isInteger(limit) && (limit as number) > 0 ? Math.min(limit as number, MAX_LIMIT) : DEFAULT_LIMIT;
}

async function readTableModel(table: DynamoTable, limit: number, report: Report): Promise<string> {
  const { tableName } = table;
  // Taken before the slow reads, so the model bears the time at which the import began.
  const now = new Date();
  report('Reading the table schema...', 10);
  const { Table = {} } = await table.sdk
    .describeTable({ TableName: tableName })
    .catch(orSay('Failed to read the table schema.'));
  const items = await scanItems(table, limit, report).catch(orSay('Failed to scan table data.'));
  report(`Building the model from ${formatCount(items.length)} items...`, 90);
  const file = toModelFile(tableName, Table, items, now);
  const text = toText(file);
  const indexNames = file.DataModel.flatMap(model => model.GlobalSecondaryIndexes.map(({ IndexName }) => IndexName));
  logger.info('Inferred table model', tableName, items.length, indexNames);
  report('Opening the model in the designer...', 95);
  return text;
}

/**
 * Reports between 15 and 85 percent, which fits between the steps around it: 50 of 200 items give
 * 15 + 18 = 33.
 */
async function scanItems(table: DynamoTable, limit: number, report: Report): Promise<JsonItem[]> {
  const items: JsonItem[] = [];
  let ExclusiveStartKey: ScanCommandOutput['LastEvaluatedKey'];
  do {
    report(
      `Scanning items (${formatCount(items.length)} of ${formatCount(limit)})...`,
      15 + Math.round((items.length / limit) * 70),
    );
    // Asking just for what is still missing keeps the total within the limit: with 25 wanted and
    // 20 read, the next page may hold 5. The loop stops at the limit, so this number stays above
    // zero.
    const input = { TableName: table.tableName, Limit: limit - items.length, ExclusiveStartKey };
    const page = await sendForItems(table.sdk, new ScanCommand(input));
    items.push(...((page.Items ?? []) as readonly object[] as JsonItem[]));
    // A page without items can still carry a key, so an empty page does not end the scan.
    ExclusiveStartKey = page.LastEvaluatedKey;
  } while (ExclusiveStartKey && items.length < limit);
  return items;
}

/**
 * `JSON.stringify` throws when the text would be longer than a string can be, and the user gets
 * advice instead of the engine's message.
 */
function toText(file: object): string {
  try {
    return JSON.stringify(file, null, 2);
  } catch {
    throw new Error('These items are too large for one model. Scan fewer of them.');
  }
}

/** Says what could not be done when the failure itself says nothing. */
function orSay(message: string): (failure: unknown) => never {
  return failure => {
    throw readMember(failure, 'message') ? failure : new Error(message);
  };
}
