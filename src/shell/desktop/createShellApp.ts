import { randomUUID } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { setTimeout as delay } from 'node:timers/promises';
import type { CDPSession } from 'puppeteer-core/internal/api/CDPSession.js';
import { BrowserProcess } from './browser/BrowserProcess';
import { profileDirectory } from './browser/profileDirectory';
import type { RunningBrowser } from './browser/RunningBrowser';
import { refuseForeignWindows } from './browser/refuseForeignWindows';
import { findBrowser } from './findBrowser';
import { InstanceLock } from './InstanceLock';
import { MainChannels } from './messages/MainChannels';
import { NamedServices } from './messages/NamedServices';
import { MODULES_PATH, type PreloadSettings, SOCKET_PATH } from './messages/pageMessages';
import { PageServer } from './server/PageServer';
import type { ReportError, ShellApp, ShellAppEvents, ShellWindow, WindowOptions } from './types';
import type { PageHost } from './window/AppPage';
import { AppWindow } from './window/AppWindow';
import { ObservedTheme } from './window/ObservedTheme';
import { preparePage } from './window/preparePage';

export interface ShellAppOptions {
  /** Stands in the title bar until the page has a title. */
  name: string;
  version: string;
  /** Holds the lock of the running instance and all that the pages store. */
  dataDirectory: string;
  /** The host of the pages' address: a name under ".localhost", which stays the same for ever. */
  host: string;
  /** The built interface, with its index.html. */
  interfaceDirectory: string;
  /** The built script of `page/`. */
  preloadFile: string;
  contentSecurityPolicy: string;
  /** Files with policies of their own, such as a worker that may do more than its page, by the start of their paths. */
  policiesOfFiles?: Readonly<Record<string, string>>;
  /** Other origins whose pages may be loaded and may connect, such as a development server. */
  trustedOrigins?: readonly string[];
  /** The user's choice of a browser. */
  browserPath?: string | undefined;
  /** Windows that nobody sees, for tests. */
  isHeadless?: boolean;
  /** More arguments for the browser: tests let it open a debugging port. */
  browserArguments?: readonly string[];
  /** Completes what must not be cut off. Asked once all windows are closed, before another instance may start. */
  finishWork?: () => Promise<void>;
  reportError: ReportError;
}

/** How long a page may take to end, in milliseconds. It may hang. */
const PAGE_PATIENCE = 3000;

export function createShellApp(options: ShellAppOptions): ShellApp {
  return new DesktopApp(options);
}

class DesktopApp extends EventEmitter<ShellAppEvents> implements ShellApp {
  readonly channels: MainChannels;
  readonly services = new NamedServices();
  readonly theme = new ObservedTheme();
  readonly #server: PageServer;
  readonly #lock: InstanceLock;
  /** By their tokens. */
  readonly #windows = new Map<string, AppWindow>();
  /** Those of closed windows. */
  readonly #pageEnds = new Set<Promise<void>>();
  #stage: Promise<Stage> | undefined;
  #quitting: Promise<void> | undefined;
  #lastPageId = 0;

  constructor(private readonly options: ShellAppOptions) {
    super();
    const { host, name, interfaceDirectory, contentSecurityPolicy, policiesOfFiles } = options;
    const { trustedOrigins = [], reportError } = options;
    this.channels = new MainChannels(reportError);
    this.#lock = new InstanceLock(options.dataDirectory, () => this.emit('activated'), options.version);
    this.#server = new PageServer({
      host,
      directory: interfaceDirectory,
      contentSecurityPolicy,
      policiesOfFiles,
      trustedOrigins,
      title: name,
      reportError,
      findPage: token => this.#windows.get(token)?.page,
    });
  }

  get windows(): readonly ShellWindow[] {
    return [...this.#windows.values()];
  }

  acquireLock(): Promise<boolean> {
    return this.#lock.acquire();
  }

  get runningVersion(): string | undefined {
    return this.#lock.otherVersion;
  }

  createWindow(options: WindowOptions): ShellWindow {
    this.#lastPageId += 1;
    const token = randomUUID();
    const opened = this.#open(this.#lastPageId, token, options);
    let problem: Error | undefined;
    opened.catch(error => {
      problem = error;
    });
    const window = new AppWindow(this.#lastPageId, this.#pageHost, opened);
    this.#windows.set(token, window);
    window.once('closed', () => {
      this.#pageEnds.add(window.destroy());
      this.#forget(token, problem);
    });
    return window;
  }

  quit(): Promise<void> {
    this.#quitting ??= this.#end();
    return this.#quitting;
  }

  get #pageHost(): PageHost {
    const { channels, services, theme } = this;
    const { reportError } = this.options;
    return { channels, services, theme, reportError, origin: this.#server.origin };
  }

  #prepare(): Promise<Stage> {
    this.#stage ??= this.#setUp();
    return this.#stage;
  }

  async #setUp(): Promise<Stage> {
    const { browserPath, preloadFile, dataDirectory, host, isHeadless = false } = this.options;
    const { path, problem } = findBrowser({ setting: browserPath });
    if (!path) throw new Error(problem);
    const [port, preload] = await Promise.all([this.#server.start(), readFile(preloadFile, 'utf8')]);
    const browser = new BrowserProcess({
      path,
      profileDirectory: profileDirectory(path, dataDirectory, homedir()),
      host,
      port,
      isHeadless,
      isRoot: process.getuid?.() === 0,
      more: this.options.browserArguments ?? [],
      onStart: started => this.#adopt(started),
    });
    return { browser, preload };
  }

  async #open(id: number, token: string, window: WindowOptions): Promise<CDPSession> {
    const { browser, preload } = await this.#prepare();
    const session = await browser.openWindow(this.#server.bootAddress(id), window);
    const { host, version } = this.options;
    const settings: PreloadSettings = {
      version,
      socketAddress: `ws://${host}${SOCKET_PATH}?token=${token}`,
      modulesAddress: `http://${host}${MODULES_PATH}?token=${token}`,
    };
    await preparePage(session, `{ ${preload}\nshellPage.startPage(${JSON.stringify(settings)}); }`, window);
    return session;
  }

  #adopt(browser: RunningBrowser): void {
    const { trustedOrigins = [], reportError } = this.options;
    refuseForeignWindows(browser, this.#server, address => {
      const [window] = this.windows;
      if (!window) return;
      this.services
        .call(window.page, 'openExternal', [address])
        .catch(error => reportError(`"${address}" could not be opened`, error));
    });
    for (const origin of [this.#server.origin, ...trustedOrigins]) {
      browser
        .send('Browser.grantPermissions', { origin, permissions: ['clipboardReadWrite', 'clipboardSanitizedWrite'] })
        .catch(error => reportError('The page may not use the clipboard', error));
    }
  }

  #forget(token: string, problem: Error | undefined): void {
    this.#windows.delete(token);
    // After everybody has heard that the window is closed.
    if (this.#windows.size === 0) setImmediate(() => void this.#rest(problem));
  }

  async #rest(problem: Error | undefined): Promise<void> {
    const reason = problem ?? (await this.#findCrash());
    if (this.#windows.size > 0) return;
    this.emit('all-windows-closed', reason);
    await this.#letPagesEnd();
    if (this.#windows.size > 0) return;
    // Some systems keep a browser without windows.
    await this.#closeBrowser();
  }

  async #findCrash(): Promise<Error | undefined> {
    const stage = await this.#stage?.catch(() => undefined);
    if (this.#quitting || !(await stage?.browser.hasCrashed())) return undefined;
    return new Error('The browser that showed the windows has stopped unexpectedly.');
  }

  /** A browser that closes ends its pages before they have stored everything. */
  async #letPagesEnd(): Promise<void> {
    await Promise.race([Promise.all(this.#pageEnds), delay(PAGE_PATIENCE, undefined, { ref: false })]);
    this.#pageEnds.clear();
  }

  async #closeBrowser(): Promise<void> {
    // Without a stage no browser was ever started.
    const stage = await this.#stage?.catch(() => undefined);
    await stage?.browser.close();
  }

  async #end(): Promise<void> {
    this.#lock.startEnding();
    for (const window of this.windows) window.destroy();
    await Promise.all([this.#letPagesEnd().then(() => this.#closeBrowser()), this.options.finishWork?.()]);
    this.#server.close();
    this.#lock.release();
  }
}

/** What the first window waits for. */
interface Stage {
  browser: BrowserProcess;
  preload: string;
}
