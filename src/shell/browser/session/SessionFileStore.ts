import { randomUUID } from 'node:crypto';
import { lstat, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import type { Readable } from 'node:stream';
import { fileIdOf, fileReference, MAX_UPLOAD_BYTES } from '../../../shared/protocol/browserMode';
import { readMember } from '../../../shared/text/causes';

export interface SessionFile {
  id: string;
  /** As the user knows it. */
  name: string;
  kind: 'upload' | 'download';
  /** Whether all of it is there. */
  isReady: boolean;
  path: string;
}

export interface FileLimits {
  files: number;
  bytesPerUpload: number;
  bytesOfUploads: number;
}

const LIMITS: FileLimits = { files: 200, bytesPerUpload: MAX_UPLOAD_BYTES, bytesOfUploads: 2 * MAX_UPLOAD_BYTES };
const LONGEST_NAME = 160;

/** The requests that read or write a file, by the member that names it. */
const FILE_MEMBERS: Readonly<Record<string, { member: string; kind: SessionFile['kind'] }>> = {
  READ_FILE_FOR_IMPORT: { member: 'filePath', kind: 'upload' },
  SAVE_RESULTS_REQUEST: { member: 'fileName', kind: 'download' },
  BROWSER_SAVE_TEXT: { member: 'fileName', kind: 'download' },
  EXPORT_REQUEST: { member: 'path', kind: 'download' },
};

/**
 * The files of one browser session. A page in a browser knows no paths: it uploads what the backend shall read, and
 * downloads what the backend has written. So the page can name these files, and no others of this computer.
 */
export class SessionFileStore {
  readonly #files = new Map<string, SessionFile>();
  /** The downloads that are being written, by the ids of their requests. */
  readonly #outputs = new Map<string, SessionFile>();
  #uploadedBytes = 0;

  private constructor(
    readonly directory: string,
    private readonly limits: FileLimits,
  ) {}

  static async create(limits: Partial<FileLimits> = {}): Promise<SessionFileStore> {
    return new SessionFileStore(await mkdtemp(join(tmpdir(), 'sorvanta-browser-')), { ...LIMITS, ...limits });
  }

  async dispose(): Promise<void> {
    await rm(this.directory, { recursive: true, force: true, maxRetries: 3, retryDelay: 100 });
  }

  /** Keeps a file that the page sends. Of one that fails, nothing stays. */
  async upload(name: string, content: Readable): Promise<{ filePath: string; name: string }> {
    const file = this.#allocate(name, 'upload');
    try {
      await writeFile(file.path, this.#countBytes(content), { flag: 'wx', mode: 0o600 });
    } catch (failure) {
      this.#files.delete(file.id);
      await rm(file.path, { force: true });
      throw failure;
    }
    file.isReady = true;
    return { filePath: fileReference(file.id), name: file.name };
  }

  /** Makes room for a file that the backend will write. */
  reserveDownload(name: string): { filePath: string; name: string } {
    const file = this.#allocate(name, 'download');
    return { filePath: fileReference(file.id), name: file.name };
  }

  /** The file, once all of it is there; also one that was uploaded. */
  downloadable(id: string): SessionFile {
    const file = this.#get(id);
    if (!file.isReady) throw new Error('The file is not ready to download');
    return file;
  }

  /** The arguments of a request with the paths of the files that it names. */
  prepare(channel: string, args: readonly unknown[]): unknown[] {
    const place = Object.hasOwn(FILE_MEMBERS, channel) ? FILE_MEMBERS[channel] : undefined;
    if (!place) return [...args];
    const [payload, ...others] = args;
    const reference = readMember(payload, place.member);
    const file = this.#get(typeof reference === 'string' ? reference : '');
    if (file.kind !== place.kind || (file.kind === 'upload' && !file.isReady))
      throw new Error('Invalid file selection');
    if (file.kind === 'download') this.#claim(file, readMember(payload, 'requestId'));
    return [{ ...(payload as object), [place.member]: file.path }, ...others];
  }

  /** The download that an event of the backend completes, if any. Fails when the file should be there and is not. */
  async completed(channel: string, payload: unknown): Promise<{ id: string; name: string } | undefined> {
    const isEnd =
      channel === 'SAVE_RESULTS_RESULT' || (channel === 'EXPORT_RESULT' && readMember(payload, 'finish') === true);
    const requestId = readMember(payload, 'requestId') as string;
    const file = isEnd ? this.#outputs.get(requestId) : undefined;
    if (!file) return undefined;
    this.#outputs.delete(requestId);
    if (readMember(payload, 'error') || readMember(payload, 'cancelled')) return undefined;
    if (!(await lstat(file.path)).isFile()) return undefined;
    file.isReady = true;
    return { id: file.id, name: file.name };
  }

  #allocate(name: string, kind: SessionFile['kind']): SessionFile {
    if (this.#files.size >= this.limits.files) {
      throw new Error('Too many files in this session. Reload Sorvanta to start a new session.');
    }
    const id = randomUUID();
    const cleaned = cleanName(name);
    const path = join(this.directory, `${id}${extname(cleaned)}`);
    const file: SessionFile = { id, name: cleaned, kind, isReady: false, path };
    this.#files.set(id, file);
    return file;
  }

  #get(reference: string): SessionFile {
    const file = this.#files.get(fileIdOf(reference));
    if (!file) throw new Error('The selected file is no longer available. Choose it again.');
    return file;
  }

  #claim(file: SessionFile, requestId: unknown): void {
    if (typeof requestId !== 'string' || this.#outputs.has(requestId)) throw new Error('Invalid export request');
    this.#outputs.set(requestId, file);
  }

  async *#countBytes(content: Readable): AsyncGenerator<Buffer> {
    let bytes = 0;
    // A stream that were destroyed would take the connection with it, and the answer that says why.
    for await (const chunk of content.iterator({ destroyOnReturn: false })) {
      bytes += chunk.length;
      this.#uploadedBytes += chunk.length;
      if (bytes > this.limits.bytesPerUpload || this.#uploadedBytes > this.limits.bytesOfUploads) {
        throw new Error('Upload limit exceeded (256 MB per file, 512 MB per session)');
      }
      yield chunk;
    }
  }
}

/** The last part of a path of any system, without what no file name should have. */
function cleanName(name: string): string {
  const last = name.split(/[\\/]/).findLast(part => part !== '') ?? '';
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must go.
  const printable = last.replace(/[\u0000-\u001f\u007f]/g, '');
  // The extension says what the file holds.
  const extension = printable.length > LONGEST_NAME ? extname(printable).slice(0, 10) : '';
  const stem = printable.slice(0, LONGEST_NAME - extension.length);
  // Half a character could not be sent back.
  return (
    Buffer.from(stem)
      .toString()
      .replace(/\ufffd$/, '') + extension || 'export.json'
  );
}
