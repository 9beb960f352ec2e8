import { lstat, mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import pLimit from 'p-limit';
import puppeteer, { type Browser, type Page } from 'puppeteer-core';
import type { WindowOptions } from '../types';
import { type BrowserArguments, browserArguments } from './browserArguments';

export interface BrowserProcessOptions extends BrowserArguments {
  path: string;
  /** Called for every browser that starts. */
  onStart(browser: Browser): void;
}

/** How long a browser may take to open a window, or to let go of its profile. */
const PATIENCE = 15_000;

/** The browser behind the windows. Starts with the first one and ends when it is told to. */
export class BrowserProcess {
  /** One thing after the other: two first windows would start two browsers, and an end could miss a start. */
  readonly #inTurn = pLimit(1);
  #browser: Browser | undefined;

  constructor(private readonly options: BrowserProcessOptions) {}

  /** Opens a window on an address that no other window shows. */
  openWindow(address: string, window: WindowOptions): Promise<Page> {
    return this.#inTurn(() => this.#open(address, window));
  }

  /** Ends the browser in order, so that all it has stored is on the disk; completes when its process is gone. */
  close(): Promise<void> {
    return this.#inTurn(async () => {
      if (this.#browser) await end(this.#browser);
    });
  }

  async #open(address: string, window: WindowOptions): Promise<Page> {
    const deadline = Date.now() + PATIENCE;
    for (;;) {
      const isProfileHeld = await this.#isProfileHeld();
      try {
        const browser = await this.#start(address, window);
        return await findPage(browser, address);
      } catch (error) {
        // A browser that is about to end, or that a crashed main process left behind, may have taken the window along.
        if (!isProfileHeld || Date.now() > deadline) throw this.#explain(error);
        await delay(250);
      }
    }
  }

  /** A running browser takes the window over, and the process started for it ends at once. */
  async #start(address: string, window: WindowOptions): Promise<Browser> {
    const running = this.#browser;
    if (running && this.options.isHeadless) return openHeadlessWindow(running, address);
    try {
      return await this.#launch(address, window);
    } catch (error) {
      if (running?.connected) return running;
      throw error;
    }
  }

  async #launch(address: string, window: WindowOptions): Promise<Browser> {
    const { path, profileDirectory, isHeadless, onStart } = this.options;
    await createProfile(profileDirectory);
    const browser = await puppeteer.launch({
      executablePath: path,
      args: browserArguments(this.options, address, window),
      ignoreDefaultArgs: true,
      pipe: true,
      headless: isHeadless,
      defaultViewport: null,
      waitForInitialPage: false,
      networkEnabled: false,
      issuesEnabled: false,
      // The main process decides what a signal means; it ends the browser itself.
      handleSIGINT: false,
      handleSIGTERM: false,
      handleSIGHUP: false,
    });
    this.#browser = browser;
    browser.once('disconnected', () => {
      if (this.#browser === browser) this.#browser = undefined;
    });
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

  #explain(cause: unknown): Error {
    return new Error(
      `The browser "${this.options.path}" did not open a window. Start it by hand to see why, or choose another one.`,
      { cause },
    );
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
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, JSON.stringify(FIRST_PREFERENCES), { flag: 'wx' }).catch(error => {
    if (error.code !== 'EEXIST') throw error;
  });
}

async function findPage(browser: Browser, address: string): Promise<Page> {
  const gone = new AbortController();
  const giveUp = () => gone.abort(new Error('The browser has ended.'));
  browser.once('disconnected', giveUp);
  try {
    const target = await browser.waitForTarget(candidate => candidate.url() === address, {
      timeout: PATIENCE,
      signal: gone.signal,
    });
    return (await target.page()) ?? (await target.asPage());
  } finally {
    browser.off('disconnected', giveUp);
  }
}

/** Without a screen there is no hand-over from process to process. */
async function openHeadlessWindow(browser: Browser, address: string): Promise<Browser> {
  const session = await browser.target().createCDPSession();
  await session.send('Target.createTarget', { url: address, newWindow: true });
  await session.detach();
  return browser;
}

async function end(browser: Browser): Promise<void> {
  const overdue = setTimeout(() => browser.process()?.kill('SIGKILL'), PATIENCE);
  await browser.close();
  clearTimeout(overdue);
}
