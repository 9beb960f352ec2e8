import type { EventEmitter } from 'node:events';
import type { CDPSession } from 'puppeteer-core/internal/api/CDPSession.js';
import type { ChannelRegistry, MessageSender } from '../../shared/protocol/messaging';
import type { AcceleratorKeys } from '../../shared/text/accelerators';

/** Hears of failures that nobody waits for, such as a listener's. */
export type ReportError = (message: string, error: unknown) => void;

/** The program as the system sees it: one process, one browser behind its windows. */
export interface ShellApp extends EventEmitter<ShellAppEvents> {
  /** The program's channels, for all pages of all windows. */
  readonly channels: ChannelRegistry;
  readonly services: PageServices;
  readonly theme: SystemTheme;
  /** Every window that is not destroyed, the oldest first. */
  readonly windows: readonly ShellWindow[];
  /**
   * False when the program already runs with this data directory; that instance then gets "activated".
   * Comes before the first window. Fails when the data directory cannot be written.
   */
  acquireLock(): Promise<boolean>;
  /** Of the program that runs already; known when `acquireLock` has found one. */
  readonly runningVersion: string | undefined;
  /** The window is usable at once: what is asked of it before it is on the screen happens as soon as it is. */
  createWindow(options: WindowOptions): ShellWindow;
  /** Closes every window and ends the browser; completes when all of it is gone. Call it on signals, too. */
  quit(): Promise<void>;
}

export interface ShellAppEvents {
  /** The user started the program again while it was running. */
  activated: [];
  /** The problem is for the user: why the last window did not open, or that its browser crashed. */
  'all-windows-closed': [problem: Error | undefined];
}

export interface Bounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Without a position the system places the window. */
export interface WindowOptions {
  width: number;
  height: number;
  x?: number;
  y?: number;
  isMaximized?: boolean;
}

export interface ShellWindow extends EventEmitter<ShellWindowEvents> {
  readonly page: ShellPage;
  isDestroyed(): boolean;
  /** Restores a minimised or hidden window and gives it the focus. */
  show(): void;
  minimize(): void;
  /** As if the user had closed the window. */
  close(): void;
  /** Gives the window up at once: "closed" has been raised when the call returns. */
  destroy(): void;
}

export interface ShellWindowEvents {
  /** Raised once, whoever closed the window. */
  closed: [];
  /** The window got another place or size. A maximised one comes with the bounds that it returns to. */
  moved: [bounds: Bounds & { isMaximized: boolean }];
}

/**
 * What a window shows. Lives as long as its window, over any number of loads.
 * Only the main frame has channels, so every message comes from there.
 */
export interface ShellPage extends EventEmitter<ShellPageEvents>, Omit<MessageSender, 'once' | 'removeListener'> {
  /** Unique in this process. */
  readonly id: number;
  /** An address within the served interface, such as "/?editor=true", or a whole one of a trusted origin. */
  load(address: string): Promise<void>;
  /** Runs a script in the page and gives its value, which must be plain data. */
  executeJavaScript(script: string): Promise<unknown>;
  openDevTools(): void;
  /** These keys raise "accelerator", or their own event, from now on, over reloads, in place of the earlier list. */
  setAccelerators(accelerators: readonly Accelerator[]): void;
  /** Has the browser ask the user before the window closes, over reloads, for a reason that the page knows nothing of. */
  askBeforeClosing(isWanted: boolean): void;
  /** Raises an event that the shell's own page code hears through `PageLink.listen`. */
  notify(event: string, payload?: unknown): void;
  /**
   * Lets scripts that the page starts load what this function gives. They can then do all that the program can, so it
   * is refused until somebody calls this.
   */
  provideModules(load: (name: string) => unknown): void;
  /** The DevTools session of the page, for what has no method here. */
  session(): Promise<CDPSession>;
}

export interface ShellPageEvents {
  /** The document was read; raised on every load, reloads included. */
  'document-ready': [];
  /** The document and all that it needs is there; raised on every load. */
  'load-finished': [];
  /** The document hears no answer any more: it was left, reloaded or closed, or has crashed. Comes before the next one. */
  'document-gone': [];
  /** The user pressed the keys of an accelerator, which the page then does not hear of. */
  accelerator: [id: string];
  destroyed: [];
}

export interface Accelerator extends AcceleratorKeys {
  /** Comes back with the event. */
  id: string;
  /**
   * An event without a payload that the page hears at once in place of all that. What the user types after the keys then
   * meets what they opened, and not what lay below.
   */
  event?: string;
}

/**
 * What pages ask of the main process beside the program's channels. The page's platform object needs
 * `openExternal`, `openPath`, `showItemInFolder`, `showSaveDialog`, `showOpenDialog`, `readText` and `writeText`.
 */
export interface PageServices {
  /** Answers `PageLink.call(name, …arguments)` of every page. The arguments are outside input. */
  provide(name: string, service: PageService): void;
}
export type PageService = (page: ShellPage, ...callArguments: unknown[]) => unknown;

export interface SystemTheme {
  prefersDark(): boolean;
  on(event: 'changed', listener: () => void): void;
  removeListener(event: 'changed', listener: () => void): void;
}

/**
 * The way from the shell's own page code to the main process. The preload gives it to `installPageMenu`,
 * which `menu/page/installPageMenu.ts` exports, in the main frame of every document, before the page's scripts run.
 */
export interface PageLink {
  /** Runs a service of the main process and gives its value; fails with exactly its error's message. */
  call(service: string, ...callArguments: unknown[]): Promise<unknown>;
  /** Hears `ShellPage.notify`. */
  listen(event: string, listener: (payload: unknown) => void): void;
}
