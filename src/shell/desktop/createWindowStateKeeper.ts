import { readFileSync } from 'node:fs';
import writeFileAtomic from 'write-file-atomic';
import type { ShellWindow, WindowOptions } from './types';

export interface WindowStateKeeperOptions {
  /** The size of the very first window. */
  width: number;
  height: number;
  /** Where place and size are kept. */
  file: string;
}

export interface WindowStateKeeper {
  /** For the new window: as the user left the last one. */
  readonly state: WindowOptions;
  /** Keeps where the user puts the window from now on. */
  manage(window: Pick<ShellWindow, 'on'>): void;
}

export function createWindowStateKeeper({ width, height, file }: WindowStateKeeperOptions): WindowStateKeeper {
  return {
    state: readState(file) ?? { width, height },
    manage: window => {
      window.on('moved', state => {
        try {
          writeFileAtomic.sync(file, JSON.stringify(state), { mode: 0o600 });
        } catch (error) {
          console.warn('The place of the window could not be kept', error);
        }
      });
    },
  };
}

function readState(file: string): WindowOptions | undefined {
  try {
    const stored = JSON.parse(readFileSync(file, 'utf8')) as Partial<Record<keyof WindowOptions, unknown>>;
    const { x, y, width, height, isMaximized } = stored;
    if (!isNumber(x) || !isNumber(y) || !isNumber(width) || !isNumber(height)) return undefined;
    return { x, y, width, height, isMaximized: isMaximized === true };
  } catch {
    return undefined;
  }
}

const isNumber = (value: unknown): value is number => Number.isInteger(value);
