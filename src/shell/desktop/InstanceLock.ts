import { createHash } from 'node:crypto';
import { access, chmod, constants, mkdir, mkdtemp, rm, rmdir, stat, symlink } from 'node:fs/promises';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { messageOf } from '../../shared/text/causes';

const SOCKET_NAME = 'instance.sock';
/** macOS takes 103 bytes, Linux 107. */
const MAXIMUM_PATH_BYTES = 100;
/** Milliseconds. An instance that ends may have changes to save first. */
const PATIENCE = 30_000;
const ANSWER = 'activated';

/** Lets one instance work with a data directory. A later one wakes it up instead. */
export class InstanceLock {
  #server: Server | undefined;
  #isEnding = false;
  #otherVersion: string | undefined;

  constructor(
    private readonly directory: string,
    private readonly onActivate: () => void,
    private readonly version = '',
  ) {}

  /** Of the instance that was woken up, which an update may have left behind. */
  get otherVersion(): string | undefined {
    return this.#otherVersion;
  }

  /** False when another instance has the lock and was woken up. */
  async acquire(): Promise<boolean> {
    await ensureWritable(this.directory);
    const address = await reachSocket(this.directory);
    try {
      const deadline = Date.now() + PATIENCE;
      while (Date.now() < deadline) {
        this.#server = await listen(address.path, () => this.#answer());
        if (this.#server) return true;
        const { state, version } = await wakeUp(address.path);
        this.#otherVersion = version;
        if (state === 'awake') return false;
        if (state === 'gone') await removeStaleSocket(address.path);
        else await delay(100);
      }
    } finally {
      await address.release();
    }
    throw new Error('The program is already running, but it does not answer. End it and start it again.');
  }

  /** From now on a new instance waits until this one is gone, instead of waking it up. */
  startEnding(): void {
    this.#isEnding = true;
  }

  release(): void {
    this.#server?.close();
  }

  #answer(): string {
    if (this.#isEnding) return '';
    this.onActivate();
    return `${ANSWER} ${this.version}`;
  }
}

async function ensureWritable(directory: string): Promise<void> {
  try {
    await mkdir(directory, { recursive: true, mode: 0o700 });
    await access(directory, constants.W_OK);
    // An earlier version let everybody read it. Only its owner can change that.
    await chmod(directory, 0o700).catch(ignoreForeign);
  } catch (cause) {
    const reason = messageOf(cause);
    throw new Error(
      `The data directory "${directory}" cannot be written. Allow it, or choose another one. (${reason})`,
      { cause },
    );
  }
}

function ignoreForeign(error: NodeJS.ErrnoException): void {
  if (error.code !== 'EPERM') throw error;
}

/** Where the system finds the socket: a short way around where the path is too long for it. */
async function reachSocket(directory: string): Promise<{ path: string; release(): Promise<void> }> {
  if (process.platform === 'win32') {
    const name = createHash('sha256').update(directory.toLowerCase()).digest('hex').slice(0, 32);
    return { path: `\\\\.\\pipe\\${name}`, release: async () => {} };
  }
  const path = join(directory, SOCKET_NAME);
  if (Buffer.byteLength(path) <= MAXIMUM_PATH_BYTES) return { path, release: async () => {} };
  const detour = await mkdtemp(join(tmpdir(), 'lock-'));
  await symlink(directory, join(detour, 'd'));
  return { path: join(detour, 'd', SOCKET_NAME), release: () => rm(detour, { recursive: true }) };
}

/** Nothing when somebody else listens there, or did so until it crashed. */
async function listen(path: string, answer: () => string): Promise<Server | undefined> {
  const server = createServer(socket => {
    socket.on('error', () => socket.destroy());
    socket.end(answer());
  });
  return new Promise((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) => {
      if (error.code === 'EADDRINUSE') resolve(undefined);
      else reject(error);
    });
    server.listen(path, () => resolve(server));
  });
}

interface OtherInstance {
  state: 'awake' | 'ending' | 'gone';
  version?: string;
}

async function wakeUp(path: string): Promise<OtherInstance> {
  return new Promise(resolve => {
    let answer = '';
    const socket = connect(path);
    socket.setTimeout(PATIENCE, () => socket.destroy());
    socket.on('data', data => {
      answer += String(data);
    });
    socket.on('error', (error: NodeJS.ErrnoException) => {
      if (error.code === 'ECONNREFUSED' || error.code === 'ENOENT') resolve({ state: 'gone' });
    });
    socket.on('close', () => {
      const [word, version = ''] = answer.split(' ');
      resolve(word === ANSWER ? { state: 'awake', version } : { state: 'ending' });
    });
  });
}

/** Two instances that start together must not remove each other's new socket: only one at a time may look and remove. */
async function removeStaleSocket(path: string): Promise<void> {
  const turn = `${path}.turn`;
  try {
    await mkdir(turn);
  } catch {
    const since = await stat(turn).catch(() => undefined);
    if (since && Date.now() - since.mtimeMs > PATIENCE / 2) await rmdir(turn).catch(() => {});
    await delay(50);
    return;
  }
  // A socket refuses for a moment until its owner listens.
  await delay(50);
  if ((await wakeUp(path)).state === 'gone') await rm(path, { force: true });
  await rmdir(turn);
}
