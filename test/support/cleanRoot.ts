import { type ExecFileOptions, execFile } from 'node:child_process';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';

const execute = promisify(execFile);

/** A fresh Debian in a folder: no Node, no browser, nothing of this machine. */
export interface CleanRoot {
  path(...names: string[]): string;
  /** Runs a shell command in it and gives what it printed; fails with the command. */
  run(command: string, environment?: Record<string, string>): Promise<string>;
  dispose(): Promise<void>;
}

/** Only Debian's own tool makes one, and only for root. */
export async function canMakeCleanRoot(): Promise<boolean> {
  if (process.getuid?.() !== 0) return false;
  return execute('mmdebstrap', ['--version']).then(
    () => true,
    () => false,
  );
}

/** The devices, processes and screens of this machine are there for the time of one command, and nobody can remove them. */
const ENTER = `
for place in /dev /tmp/.X11-unix; do mkdir -p "$0$place" && mount --rbind "$place" "$0$place"; done
mount -t proc proc "$0/proc"
exec chroot "$0" sh -c "$1"`;

export async function makeCleanRoot(): Promise<CleanRoot> {
  const root = await mkdtemp(join(tmpdir(), 'root-'));
  await execute('mmdebstrap', ['--quiet', '--variant=apt', '--include=ca-certificates', 'bookworm', root]);
  await writeFile(join(root, 'etc/resolv.conf'), await readFile('/etc/resolv.conf'));
  const options: ExecFileOptions = { maxBuffer: 16 * 1024 * 1024 };
  return {
    path: (...names) => join(root, ...names),
    run: async (command, environment = {}) => {
      const env = {
        HOME: '/root',
        PATH: '/usr/local/sbin:/usr/local/bin:/usr/sbin:/usr/bin:/sbin:/bin',
        ...environment,
      };
      const { stdout } = await execute('unshare', ['--mount', 'sh', '-ec', ENTER, root, command], { ...options, env });
      return String(stdout);
    },
    dispose: () => rm(root, { recursive: true, force: true }),
  };
}
