import { EventEmitter } from 'node:events';
import type { CDPSession, Page } from 'puppeteer-core';
import type { WebSocket } from 'ws';
import type { SendFunction } from '../../../shared/protocol/messaging';
import type { MainChannels } from '../messages/MainChannels';
import type { NamedServices } from '../messages/NamedServices';
import { PageConnection } from '../messages/PageConnection';
import type { DocumentHello, PageRequest } from '../messages/pageMessages';
import type { TokenDesk } from '../messages/TokenDesk';
import type { Accelerator, ReportError, ShellPage, ShellPageEvents } from '../types';
import type { ObservedTheme } from './ObservedTheme';

/** What a page shares with the pages of the other windows. */
export interface PageHost {
  readonly origin: string;
  readonly channels: MainChannels;
  readonly services: NamedServices;
  readonly theme: ObservedTheme;
  readonly tokens: TokenDesk<AppPage>;
  readonly reportError: ReportError;
}

/** A page of the browser that shows its boot page and is ready for a real one. */
export interface OpenedPage {
  page: Page;
  session: CDPSession;
}

export class AppPage extends EventEmitter<ShellPageEvents> implements ShellPage {
  readonly #connection: PageConnection;
  #accelerators: readonly Accelerator[] = [];

  constructor(
    readonly id: number,
    private readonly host: PageHost,
    private readonly opened: Promise<OpenedPage>,
    private readonly onWindowMoved: () => void,
  ) {
    super();
    this.#connection = new PageConnection(request => this.#handle(request), host.reportError);
    // Whoever waits for the page hears why it did not open.
    opened.then(
      ({ session }) => this.#watch(session),
      () => {},
    );
  }

  readonly send: SendFunction = (channel, ...args) => {
    this.#connection.post({ kind: 'event', channel, args });
  };

  notify(event: string, payload?: unknown): void {
    this.#connection.post({ kind: 'notice', channel: event, args: [payload] });
  }

  setAccelerators(accelerators: readonly Accelerator[]): void {
    this.#accelerators = accelerators;
    this.notify('accelerators', accelerators);
  }

  async load(address: string): Promise<void> {
    const { page, session } = await this.opened;
    await page.goto(new URL(address, this.host.origin).href, { timeout: 0 });
    // Otherwise the way back would lead to the empty page.
    await session.send('Page.resetNavigationHistory').catch(error => {
      this.host.reportError('The window still knows the pages before this one', error);
    });
    const status = await page
      .evaluate('performance.getEntriesByType("navigation")[0]?.responseStatus')
      // The page went on to another one, so there was no failure.
      .catch(() => undefined);
    if (typeof status === 'number' && status >= 400) throw new Error(`"${address}" answered with status ${status}.`);
  }

  async executeJavaScript(script: string): Promise<unknown> {
    const { page } = await this.opened;
    return page.evaluate(script);
  }

  openDevTools(): void {
    this.opened
      .then(({ page }) => page.openDevTools())
      .catch(error => this.host.reportError('The developer tools did not open', error));
  }

  async session(): Promise<CDPSession> {
    return (await this.opened).session;
  }

  /** Takes the socket of a document that just started. */
  connect(socket: WebSocket): void {
    this.#connection.accept(socket);
    if (this.#accelerators.length > 0) this.setAccelerators(this.#accelerators);
  }

  destroy(): void {
    this.#connection.close();
    this.emit('destroyed');
  }

  #watch(session: CDPSession): void {
    // The empty page with which the window starts says nothing, and nobody hears of it.
    let hasDocument = false;
    session.on('Runtime.bindingCalled', ({ payload }) => {
      hasDocument = true;
      const { token, prefersDark } = JSON.parse(payload) as DocumentHello;
      this.host.theme.observe(prefersDark);
      this.host.tokens.announce(token, this);
    });
    session.on('Page.domContentEventFired', () => hasDocument && this.emit('document-ready'));
    session.on('Page.loadEventFired', () => hasDocument && this.emit('load-finished'));
  }

  #handle({ kind, channel, args }: PageRequest): unknown {
    const { channels, services } = this.host;
    if (kind === 'send') return channels.send({ sender: this }, channel, args[0]);
    if (kind === 'invoke') return channels.invoke({ sender: this }, channel, args[0]);
    if (kind === 'call') return services.call(this, channel, args);
    return this.#hearReport(channel, args[0]);
  }

  #hearReport(subject: string, value: unknown): void {
    if (subject === 'theme') this.host.theme.observe(value === true);
    if (subject === 'accelerator') this.emit('accelerator', String(value));
    if (subject === 'moved') this.onWindowMoved();
  }
}
