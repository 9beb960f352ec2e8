import type { ImportSource } from './reading/readRows';

const MAX_AGE_MS = 60 * 60 * 1000;

/** A file that was read once, as it was then. */
export interface AnalyzedFile extends ImportSource {
  tablePath: string;
  columns: readonly string[];
  /** The columns whose texts stand for lists, maps and the like; nothing when the file leaves all types open. */
  jsonColumns: readonly string[] | undefined;
  size: number;
  mtimeMs: number;
  totalRows: number;
  compatibleRows: number;
  createdAt: number;
}

/** The files that may be imported, each of them once, by their handles. */
export class AnalyzedFiles {
  readonly #files = new Map<string, AnalyzedFile>();

  add(handleId: string, file: AnalyzedFile): void {
    this.#files.set(handleId, file);
  }

  /** Gives the file for an import into the table, and forgets it. */
  take(handleId: string, tablePath: string): AnalyzedFile | undefined {
    const file = this.#files.get(handleId);
    if (file?.tablePath !== tablePath) return undefined;
    this.#files.delete(handleId);
    return file;
  }

  remove(handleId: string): void {
    this.#files.delete(handleId);
  }

  /** Forgets files that nobody imported for an hour. */
  prune(): void {
    for (const [handleId, { createdAt }] of this.#files) {
      if (Date.now() - createdAt > MAX_AGE_MS) this.#files.delete(handleId);
    }
  }
}
