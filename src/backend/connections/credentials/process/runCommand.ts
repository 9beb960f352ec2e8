import { type ChildProcess, execFile, spawn } from 'node:child_process';

const MAX_OUTPUT_LENGTH = 1_000_000;

export interface CommandOptions {
  signal?: AbortSignal | undefined;
  timeoutMs: number;
}

/**
 * Gives what a command line of the user prints, run by the system's shell. Fails when the command does, when it
 * takes too long and when the signal fires. Whatever the outcome, nothing that it started keeps running, unless that
 * made itself a service of its own.
 */
export async function runCommand(command: string, { signal, timeoutMs }: CommandOptions): Promise<string> {
  signal?.throwIfAborted();
  const { shell, endAll } = process.platform === 'win32' ? startOnWindows(command) : startInGroup(command);
  const stop = () => {
    endAll();
    // Somebody outside the reach of `endAll` may hold the other end.
    shell.stdout?.destroy();
  };
  const timer = setTimeout(stop, timeoutMs);
  signal?.addEventListener('abort', stop);
  // What the command left running would keep its output open.
  shell.once('exit', endAll);
  try {
    return await outputOf(shell);
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', stop);
    stop();
  }
}

function outputOf(shell: ChildProcess): Promise<string> {
  return new Promise((resolve, reject) => {
    let text = '';
    shell.stdout?.setEncoding('utf8').on('data', part => {
      text += part;
      if (text.length > MAX_OUTPUT_LENGTH) reject(new Error('The command prints too much.'));
    });
    shell.once('error', reject);
    shell.once('close', status => {
      if (status === 0) resolve(text);
      else reject(new Error(`The command ended with the status ${status}.`));
    });
  });
}

/**
 * Runs the command in a process group of its own. A watcher in that group ends all of it as soon as the other end of
 * descriptor 3 closes, which also happens when this program or its thread dies.
 */
const GUARDED_COMMAND = `
(read -r _ <&3; kill -KILL 0) >/dev/null &
exec 3<&-
exec /bin/sh -c "$1"
`;

function startInGroup(command: string) {
  const shell = spawn('/bin/sh', ['-c', GUARDED_COMMAND, 'sh', command], {
    detached: true,
    stdio: ['ignore', 'pipe', 'ignore', 'pipe'],
  });
  const guard = shell.stdio[3];
  return { shell, endAll: () => void guard?.destroy() };
}

function startOnWindows(command: string) {
  const shell = spawn(command, { shell: true, windowsHide: true, stdio: ['ignore', 'pipe', 'ignore'] });
  const endAll = () => {
    const isRunning = shell.exitCode === null && shell.signalCode === null;
    // Fails only when the process has just ended.
    if (isRunning && shell.pid) {
      execFile('taskkill', ['/pid', String(shell.pid), '/T', '/F'], { windowsHide: true }, () => {});
    }
  };
  return { shell, endAll };
}
