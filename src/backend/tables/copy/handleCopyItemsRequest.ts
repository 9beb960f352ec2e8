/*
 * Serves two actions on one channel: telling the key of a target table and copying items into it.
 * Each action has its own serveRequest handler, and the returned function picks between them. A
 * copy is checked first, then waits for running saves of the target and then goes through
 * copyItems.
 */
import type { Handler } from '../../../shared/protocol/messaging';
import type { CopyItemsRequest } from '../../../shared/protocol/tableTools';
import { tableNotAvailable } from '../dataRequestError';
import { runningSaves } from '../items/itemOperationHandlers';
import { type Cancellation, serveRequest } from '../requests/serveRequest';
import { type TableFinder, workOnTable } from '../requests/serveTable';
import { type CopyOptions, copyItems, readTargetKeySchema } from './copyItems';
import { toItemError } from './toItemError';

type CopyRequest = Extract<CopyItemsRequest, { action: 'copy' }>;

const MODES: readonly unknown[] = ['overwrite', 'skip-existing'];

/** Tells what key a table has, or copies items into it. */
export function handleCopyItemsRequest(
  store: TableFinder,
  { running, ...options }: CopyOptions & { running?: Cancellation<unknown> } = {},
): Handler<'COPY_ITEMS_REQUEST'> {
  const describeCopyTarget = serveRequest('COPY_ITEMS_REQUEST', {
    accepts: { ...ANY, targetTablePath: 'text' },
    echo: () => ({}),
    run: ({ targetTablePath: path }, signal) =>
      workOnTable(store, path, { notLoaded: tableNotAvailable, signal }, async table => ({
        schema: await readTargetKeySchema(table, path),
      })),
    fail: failure => ({ error: toItemError(failure) }),
  });
  const copy = serveRequest('COPY_ITEMS_REQUEST', {
    accepts: ANY,
    echo: () => ({}),
    run: (received, signal) => {
      const request = received as CopyRequest;
      checkCopy(request);
      return workOnTable(store, request.targetTablePath, { notLoaded: tableNotAvailable, signal }, async table => {
        // Saves already under way for the target come first, so the copy meets their outcome and
        // not a state that is about to change. The signal is passed on, so this wait can be
        // cancelled too.
        await runningSaves.untilSaved(request.targetTablePath, signal);
        // The signal is spread last and so takes the place of one in the given retry options.
        return copyItems(table, request, { ...options, retry: { ...options.retry, signal } });
      });
    },
    running,
    // This is the answer when the copy fails as a whole, such as on a refusal by checkCopy.
    // Failures of single items are counted by the writers and do not come here.
    fail: failure => ({ copied: 0, skipped: 0, failed: [], error: toItemError(failure) }),
  });
  return async (event, request) => {
    if (request?.action === 'describeTable') return describeCopyTarget(event, request);
    // The clock starts before the copy is served, so the duration includes the wait for running
    // saves.
    const start = performance.now();
    const result = await copy(event, request);
    return { ...result, durationMs: Math.round(performance.now() - start) };
  };
}

/**
 * Leaves the members of a copy to checkCopy, whose refusals carry a code and a sentence for the
 * user. Describing a target narrows just the target path to text.
 */
const ANY = {
  action: 'any',
  sourceTablePath: 'any',
  targetTablePath: 'any',
  items: 'any',
  mode: 'any',
  keyMapping: 'any',
} as const;

/** Fails with a sentence for the user when the request asks for nothing that can be done. */
function checkCopy({ mode, items, sourceTablePath, targetTablePath }: CopyRequest): void {
  if (!MODES.includes(mode)) throw refusal('INVALID_MODE', `Unsupported copy mode "${mode}".`);
  if (!Array.isArray(items)) throw refusal('INVALID_REQUEST', 'No items to copy.');
  if (typeof targetTablePath !== 'string' || targetTablePath.trim() === '') {
    throw refusal('INVALID_REQUEST', 'Choose a target table first.');
  }
  // Spaces around a path do not make it another table: " a#b#c" equals "a#b#c" here. String() lets
  // a missing source path be compared as "undefined" where calling trim on it would throw.
  if (String(sourceTablePath).trim() === targetTablePath.trim()) {
    const message = 'The target table is the source table. Pick a different table to copy into.';
    throw refusal('SAME_TABLE', message);
  }
}

function refusal(code: string, message: string): Error {
  return Object.assign(new Error(message), { code });
}
