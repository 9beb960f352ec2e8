import { lstat, mkdir, statfs, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import pLimit from 'p-limit';
import type { CDPSession } from 'puppeteer-core/internal/api/CDPSession.js';
import type { WindowOptions } from '../types';
import { type BrowserArguments, browserArguments } from './browserArguments';
import { RunningBrowser } from './RunningBrowser';

export interface BrowserProcessOptions extends BrowserArguments {
  path: string;
  /** Called for every browser that starts. */
  onStart(browser: RunningBrowser): void;
}

/** How long a browser may take to open a window, or to let go of its profile. */
const PATIENCE = 15_000;

/** The browser behind the windows. Starts with the first one and ends when it is told to. */
export class BrowserProcess {
  /** One thing after the other: two first windows would start two browsers, and an end could miss a start. */
  readonly #inTurn = pLimit(1);
  #browser: RunningBrowser | undefined;

  constructor(private readonly options: BrowserProcessOptions) {}

  /** Opens a window on an address that no other window shows, and joins its page. */
  openWindow(address: string, window: WindowOptions): Promise<CDPSession> {
    return this.#inTurn(() => this.#open(address, window));
  }

  /** Whether the browser is gone although nobody ended it or closed its last window. */
  async hasCrashed(): Promise<boolean> {
    return this.#browser !== undefined && !this.#browser.isConnected && (await this.#browser.exit) !== 0;
  }

  /** Ends the browser in order, so that all it has stored is on the disk; completes when its process is gone. */
  close(): Promise<void> {
    return this.#inTurn(async () => {
      if (this.#browser) await end(this.#browser);
    });
  }

  async #open(address: string, window: WindowOptions): Promise<CDPSession> {
    const deadline = Date.now() + PATIENCE;
    for (;;) {
      const isProfileHeld = await this.#isProfileHeld();
      try {
        const browser = await this.#start(address, window);
        return await browser.joinPage(address, PATIENCE);
      } catch (error) {
        // A browser that is about to end, or that a crashed main process left behind, may have taken the window along.
        if (!isProfileHeld || Date.now() > deadline) throw await this.#explain(error);
        await delay(250);
      }
    }
  }

  /** A running browser takes the window over, and the process started for it ends at once. */
  async #start(address: string, window: WindowOptions): Promise<RunningBrowser> {
    const running = this.#browser?.isConnected ? this.#browser : undefined;
    if (running && this.options.isHeadless) {
      // Without a screen there is no hand-over from process to process.
      await running.send('Target.createTarget', { url: address, newWindow: true });
      return running;
    }
    try {
      return await this.#launch(address, window);
    } catch (error) {
      if (running?.isConnected) return running;
      throw error;
    }
  }

  async #launch(address: string, window: WindowOptions): Promise<RunningBrowser> {
    const { path, profileDirectory, onStart } = this.options;
    await createProfile(profileDirectory);
    const browser = new RunningBrowser(path, browserArguments(this.options, address, window));
    await browser.join();
    this.#browser = browser;
    onStart(browser);
    return browser;
  }

  async #isProfileHeld(): Promise<boolean> {
    const lock = process.platform === 'win32' ? 'lockfile' : 'SingletonLock';
    return lstat(join(this.options.profileDirectory, lock)).then(
      () => true,
      () => false,
    );
  }

  async #explain(cause: unknown): Promise<Error> {
    const { path, profileDirectory } = this.options;
    const message = (await isDiskFull(profileDirectory, cause))
      ? `The disk is full: nothing can be written to "${profileDirectory}". Free some space, then start again.`
      : `The browser "${path}" did not open a window. Start it by hand to see why, or choose another one.`;
    return new Error(message, { cause });
  }
}

/** The browser's own offers to keep passwords, addresses and cards would cover the page. */
const FIRST_PREFERENCES = {
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
};

async function createProfile(directory: string): Promise<void> {
  const file = join(directory, 'Default', 'Preferences');
  await mkdir(dirname(file), { recursive: true, mode: 0o700 });
  await writeFile(file, JSON.stringify(FIRST_PREFERENCES), { flag: 'wx', mode: 0o600 }).catch(error => {
    if (error.code !== 'EEXIST') throw error;
  });
}

/** Fewer bytes than the browser writes when it starts. */
const NEEDED_SPACE = 1_000_000;

async function isDiskFull(directory: string, failure: unknown): Promise<boolean> {
  if (failure instanceof Error && 'code' in failure && /^(ENOSPC|EDQUOT)$/.test(String(failure.code))) return true;
  const disk = await statfs(directory).catch(() => undefined);
  return disk !== undefined && disk.bavail * disk.bsize < NEEDED_SPACE;
}

async function end(browser: RunningBrowser): Promise<void> {
  const overdue = setTimeout(() => browser.kill(), PATIENCE);
  // It may be ending already.
  browser.send('Browser.close').catch(() => {});
  await browser.exit;
  clearTimeout(overdue);
}
