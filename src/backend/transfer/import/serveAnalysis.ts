/*
 * Answers a request to look into an import file: it reads the whole file into a `FileAnalysis`,
 * reports progress on the way, compares doubtful columns with what the table stores and returns
 * the report. On success the file is kept in `files` under the request's id, with the columns
 * found to hold JSON. A failure or cancellation while reading still returns a report, marked with
 * an error.
 */
import { extname } from 'node:path';
import type { AttributeDefinition } from '../../../shared/protocol/tables';
import { serveTable } from '../../tables/requests/serveTable';
import { analyzeFile } from './analyzeFile';
import { FileAnalysis } from './FileAnalysis';
import { failureText } from './failureText';
import { findStoredTypes } from './findStoredTypes';
import type { ImportServices } from './ImportServices';
import { IMPORT_EXTENSIONS } from './reading/readRows';
import { keyOfTable, schemaUnavailable } from './tableKey';

const UNREADABLE = 'Failed to read the import file.';

/** Answers with what is in a file, and keeps the file ready for its import. */
export function serveAnalysis({ send, store, files, running }: ImportServices) {
  return serveTable('READ_FILE_FOR_IMPORT', store, {
    accepts: { filePath: 'text', requestId: 'text?' },
    echo: ({ filePath, requestId = '' }) => {
      // The extension is put in lower case once, so `.CSV` is accepted, and `run` works with the
      // same value that the answer carries.
      return { requestId, handleId: requestId, extension: extname(filePath).toLowerCase() };
    },
    running,
    notLoaded: schemaUnavailable,
    run: async (table, { filePath, tablePath, extension, requestId }, signal) => {
      if (!IMPORT_EXTENSIONS.includes(extension)) {
        // Thrown before the `try`, so this failure is not answered with a partial report.
        throw new Error('Unrecognized file format. Choose a CSV or JSON file.');
      }
      const key = keyOfTable(table, tablePath);
      const { names: keyNames, types } = key;
      const attributeTypes = Object.fromEntries(types) as Record<string, AttributeDefinition['AttributeType']>;
      const analysis = new FileAnalysis(keyNames);
      const source = { filePath, extension, keyNames };
      try {
        const file = await analyzeFile(source, analysis, signal, progress =>
          send('IMPORT_ANALYSIS_PROGRESS', { requestId, ...progress }),
        );
        const { doubtfulColumns: columns, preview: rows } = analysis;
        const storedTypes = await findStoredTypes(table, key, { columns, rows });
        // A cancellation during the lookup must end here, or the file would be kept for an import
        // that nobody awaits.
        signal.throwIfAborted();
        // Has to come before `files.add`, which reads `hints.jsonColumns` once the stored types
        // have been taken into account.
        analysis.keepTexts(storedTypes);
        files.add(requestId, { ...file, jsonColumns: analysis.hints.jsonColumns, tablePath });
        return { ...analysis.report(storedTypes), attributeTypes };
      } catch (failure) {
        // What was counted until then is part of the answer.
        const cancelled = signal.aborted;
        // The signal decides, not the kind of failure, because a cancelled read can fail in many
        // ways.
        const error = cancelled ? 'Import analysis cancelled.' : failureText(failure, UNREADABLE);
        return { ...analysis.report(), attributeTypes, cancelled, error };
      }
    },
    fail: failure => {
      // An analysis that has read nothing gives the report its usual shape, so the receiver finds
      // the same members as after a success.
      return { ...new FileAnalysis([]).report(), attributeTypes: {}, error: failureText(failure, UNREADABLE) };
    },
  });
}
