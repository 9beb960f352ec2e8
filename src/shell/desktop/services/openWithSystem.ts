import { spawn } from 'node:child_process';
import { stat } from 'node:fs/promises';
import { extname, isAbsolute } from 'node:path';
import { messageOf } from '../../../shared/text/causes';
import {
  openCommand,
  openFolderCommand,
  type SystemCommand,
  showCommands,
  WINDOWS_FILE_MANAGER,
} from './systemCommands';

/** Milliseconds after which an opener that still runs has found something to open with. */
const PATIENCE = 3000;

/**
 * Opens a web or mail address with the program that the system has for it. Refuses all others: addresses also come
 * from outside, and some schemes start programs.
 */
export async function openExternal(address: unknown, platform: NodeJS.Platform = process.platform): Promise<void> {
  await run(openCommand(readAddress(address), platform));
}

/** Shows a folder in the system's file manager. Resolves with what went wrong, or with the empty text. */
export async function openPath(path: unknown, platform: NodeJS.Platform = process.platform): Promise<string> {
  try {
    const folder = await readPath(path);
    // To open a file may mean to run it, and a Mac's programs are folders.
    const isFolder = (await stat(folder)).isDirectory() && !(platform === 'darwin' && extname(folder) === '.app');
    if (!isFolder) return `"${folder}" is not a folder.`;
    await run(openFolderCommand(folder, platform));
    return '';
  } catch (error) {
    return messageOf(error);
  }
}

/** Opens the file manager at an item and selects it there, where the file manager can. */
export async function showItemInFolder(path: unknown, platform: NodeJS.Platform = process.platform): Promise<void> {
  let failure: unknown;
  for (const command of showCommands(await readPath(path), platform)) {
    try {
      return await run(command);
    } catch (error) {
      failure = error;
    }
  }
  throw failure;
}

function readAddress(address: unknown): string {
  const url = typeof address === 'string' && URL.canParse(address) ? new URL(address) : undefined;
  if (!url) throw new Error('This is not an address.');
  if (!['https:', 'http:', 'mailto:'].includes(url.protocol)) {
    throw new Error('Only web and mail addresses can be opened.');
  }
  // Mail addresses keep them, and not every program takes them in an argument.
  return url.href.replace(/[\s"]/g, encodeURIComponent);
}

async function readPath(path: unknown): Promise<string> {
  if (typeof path !== 'string' || !isAbsolute(path)) throw new Error('This is not the full path of a file or folder.');
  await stat(path).catch(() => {
    throw new Error(`"${path}" does not exist.`);
  });
  return path;
}

/** Without a shell, and so that what is opened outlives this program. */
async function run({ program, arguments: programArguments }: SystemCommand): Promise<void> {
  // It wants quotes in the middle of an argument, and reports a failure always.
  const isFileManager = program === WINDOWS_FILE_MANAGER;
  const opener = spawn(program, programArguments, {
    stdio: 'ignore',
    detached: true,
    windowsVerbatimArguments: isFileManager,
  });
  opener.unref();
  await new Promise<void>((resolve, reject) => {
    const timer = setTimeout(resolve, PATIENCE);
    const end = (code: number | null) => {
      clearTimeout(timer);
      if (code === 0 || isFileManager) resolve();
      else reject(new Error('The system has no program to open this with.'));
    };
    opener.once('error', () => end(null));
    opener.once('exit', end);
  });
}
