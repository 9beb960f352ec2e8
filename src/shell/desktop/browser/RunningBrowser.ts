import { type ChildProcess, spawn } from 'node:child_process';
import { EventEmitter, on } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import type { Protocol } from 'puppeteer-core';
import { type CDPSession, CDPSessionEvent } from 'puppeteer-core/internal/api/CDPSession.js';
// The library as a whole takes as long to load as a good part of the browser's start.
import { Connection } from 'puppeteer-core/internal/cdp/Connection.js';
import { PipeTransport } from 'puppeteer-core/internal/node/PipeTransport.js';

export type BrowserPage = Protocol.Target.TargetInfo;

interface RunningBrowserEvents {
  /** The browser has this page now, or the page went to another address. */
  page: [page: BrowserPage];
}

/** A browser that was just started, driven through the pipe of its developer tools. */
export class RunningBrowser extends EventEmitter<RunningBrowserEvents> {
  /** Resolves when the process is gone: with its exit code, or with null after a signal and when it never started. */
  readonly exit: Promise<number | null>;
  readonly #process: ChildProcess;
  readonly #connection: Connection;
  readonly #pages = new Map<string, BrowserPage>();
  readonly #life = new AbortController();

  constructor(path: string, browserArguments: readonly string[]) {
    super();
    this.#process = spawn(path, ['--remote-debugging-pipe', ...browserArguments], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      // Ctrl+C in a terminal means the program, which then ends the browser in order.
      detached: process.platform !== 'win32',
    });
    this.exit = new Promise(resolve => {
      this.#process.once('exit', resolve).once('error', () => resolve(null));
    });
    const [, , , input, output] = this.#process.stdio;
    // Answers may take as long as the user does, so none is ever late.
    this.#connection = new Connection('', new PipeTransport(input as Writable, output as Readable), 0, 0);
    this.#connection.once(CDPSessionEvent.Disconnected, () => this.#life.abort());
    this.#connection.on('Target.targetCreated', ({ targetInfo }) => this.#note(targetInfo));
    this.#connection.on('Target.targetInfoChanged', ({ targetInfo }) => this.#note(targetInfo));
    this.#connection.on('Target.targetDestroyed', ({ targetId }) => this.#pages.delete(targetId));
  }

  get isConnected(): boolean {
    return !this.#life.signal.aborted;
  }

  get pages(): readonly BrowserPage[] {
    return [...this.#pages.values()];
  }

  /** Fails when the process ended instead, as it does after it gave its window to a browser that runs already. */
  async join(): Promise<void> {
    await this.send('Target.setDiscoverTargets', { discover: true });
  }

  /** Asks something of the browser as a whole. */
  readonly send: Connection['send'] = (method, parameters) => this.#connection.send(method, parameters);

  /** Joins the page at this address as soon as there is one. Patience in milliseconds. */
  async joinPage(address: string, patience: number): Promise<CDPSession> {
    const page = this.pages.find(({ url }) => url === address) ?? (await this.#waitForPage(address, patience));
    return this.#connection.createSession(page);
  }

  kill(): void {
    this.#process.kill('SIGKILL');
  }

  async #waitForPage(address: string, patience: number): Promise<BrowserPage> {
    const signal = AbortSignal.any([this.#life.signal, AbortSignal.timeout(patience)]);
    for await (const [page] of on(this, 'page', { signal }) as AsyncIterable<[BrowserPage]>) {
      if (page.url === address) return page;
    }
    throw new Error(`The browser does not show "${address}".`);
  }

  #note(page: BrowserPage): void {
    if (page.type !== 'page') return;
    this.#pages.set(page.targetId, page);
    this.emit('page', page);
  }
}
