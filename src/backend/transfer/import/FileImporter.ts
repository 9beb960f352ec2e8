import { randomBytes } from 'node:crypto';
import type { Listener, MessageSender, SendFunction } from '../../../shared/protocol/messaging';
import { checkPayload } from '../../../shared/protocol/payloadShape';
import type { ImportCancelRequest } from '../../../shared/protocol/transfer';
import { RunningRequests } from '../../tables/requests/RunningRequests';
import type { TableFinder } from '../../tables/requests/serveTable';
import { AnalyzedFiles } from './AnalyzedFiles';
import { serveAnalysis } from './serveAnalysis';
import { serveImport } from './serveImport';
import type { FileImportOptions } from './writing/FileImport';

/**
 * Imports files in two steps: the first reads a file and says what is in it, the second writes its rows. The listeners
 * return once the work has begun, and its last event says how it ended.
 */
export class FileImporter {
  readonly #files = new AnalyzedFiles();
  readonly #running = new RunningRequests();
  readonly #analyze: ReturnType<typeof serveAnalysis>;
  readonly #import: ReturnType<typeof serveImport>;

  constructor(
    private readonly send: SendFunction,
    store: TableFinder,
    options: FileImportOptions = {},
  ) {
    const services = { send, store, files: this.#files, running: this.#running };
    this.#analyze = serveAnalysis(services);
    this.#import = serveImport(services, options);
  }

  readonly readFileForImport: Listener<'READ_FILE_FOR_IMPORT'> = (event, request) => {
    this.#files.prune();
    const requestId = request?.requestId || `${Date.now()}-${randomBytes(128).toString('hex')}`;
    this.#follow(event.sender, requestId, async () => {
      this.send('IMPORT_ANALYSIS', await this.#analyze(event, { ...request, requestId }));
    });
  };

  readonly import: Listener<'IMPORT_START'> = (event, request) => {
    this.#follow(event.sender, request?.handleId, async () => {
      this.send('IMPORT_PROGRESS', await this.#import(event, request));
    });
  };

  readonly cancel: Listener<'IMPORT_CANCEL'> = (_event, received) => {
    const shape = { handleId: 'text?', requestId: 'text?' };
    const { handleId, requestId = '' } = checkPayload<ImportCancelRequest>(received, shape).payload;
    const id = handleId || requestId;
    this.#running.cancel(id);
    this.#files.remove(id);
  };

  /** Stops everything; what was written stays. */
  dispose(): void {
    this.#running.cancelAll();
  }

  /** Runs the work until its end, or until its window is gone. Work that still runs under the same id is cancelled. */
  #follow(sender: MessageSender, id: string, work: () => Promise<void>): void {
    const cancel = () => void this.#running.cancel(id);
    cancel();
    sender.once?.('destroyed', cancel);
    void work().finally(() => sender.removeListener?.('destroyed', cancel));
  }
}
