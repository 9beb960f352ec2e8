/*
 * Starts the import of an analysed file on request. It derives the key of the table, takes the
 * file by its handle, checks the merging strategy, and then runs a FileImport whose progress
 * states go out as IMPORT_PROGRESS messages.
 */
import { MERGING_STRATEGIES } from '../../../shared/protocol/transfer';
import { runningSaves } from '../../tables/items/itemOperationHandlers';
import { serveTable } from '../../tables/requests/serveTable';
import { failureText } from './failureText';
import type { ImportServices } from './ImportServices';
import { keyOfTable, schemaUnavailable } from './tableKey';
import { FileImport, type FileImportOptions } from './writing/FileImport';

/** Writes the rows of an analysed file, and answers with what became of them. */
export function serveImport({ send, store, files, running }: ImportServices, options: FileImportOptions) {
  return serveTable('IMPORT_START', store, {
    accepts: {
      handleId: 'text',
      concurrency: 'any',
      conversion: 'list',
      mergingStrategy: 'any',
      keepEmptyStrings: 'boolean',
      skipEmptyValues: 'boolean',
    },
    echo: ({ handleId, tablePath }) => ({ handleId, tablePath }),
    running: { run: ({ handleId }, work) => running.run({ requestId: handleId }, work) },
    notLoaded: schemaUnavailable,
    run: async (table, request, signal) => {
      const tableKey = keyOfTable(table, request.tablePath);
      // A table without a key schema has already thrown above, so the file is not taken for an
      // import that cannot start.
      const file = files.take(request.handleId, request.tablePath);
      if (!file) throw new Error('The analyzed import file is no longer available. Choose the file again.');
      if (!MERGING_STRATEGIES.includes(request.mergingStrategy)) {
        throw new Error('Choose a valid import merging strategy.');
      }
      // Nothing is written until this wait is over, so that the import does not race with saves of
      // the same table.
      await runningSaves.untilSaved(request.tablePath, signal);
      const task = { table, tableKey, file, request, signal };
      return new FileImport(task, state => send('IMPORT_PROGRESS', state), options).run();
    },
    fail: failure => {
      // Failures while reading the file do not come here, because FileImport puts them into the
      // state that it returns.
      return { isFinished: true as const, error: failureText(failure, 'The import could not be started.') };
    },
  });
}
