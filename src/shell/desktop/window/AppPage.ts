/*
 * Joins one browser page, which is steered through a DevTools session, to the channels and
 * services that the windows share. Messages to and from the document go through a PageConnection;
 * its requests arrive in `#handle`, which passes them to the host or turns them into events. The
 * object outlives its documents, so it keeps the address for a reload after a crash, and the
 * accelerators and the question before closing for `connect` to send again. What needs the browser
 * waits for `opened`, so callers need not.
 */
import { EventEmitter } from 'node:events';
import type { CDPSession } from 'puppeteer-core/internal/api/CDPSession.js';
import type { WebSocket } from 'ws';
import type { SendFunction } from '../../../shared/protocol/messaging';
import type { MainChannels } from '../messages/MainChannels';
import type { NamedServices } from '../messages/NamedServices';
import { PageConnection } from '../messages/PageConnection';
import type { PageRequest } from '../messages/pageMessages';
import { ModuleHost } from '../modules/ModuleHost';
import type { ConnectedPage } from '../server/PageServer';
import type { Accelerator, ReportError, ShellPage, ShellPageEvents } from '../types';
import { evaluate } from './evaluate';
import type { ObservedTheme } from './ObservedTheme';
import { stopEndlessScripts } from './stopEndlessScripts';

/** What a page shares with the pages of the other windows. */
export interface PageHost {
  readonly origin: string;
  readonly channels: MainChannels;
  readonly services: NamedServices;
  readonly theme: ObservedTheme;
  readonly reportError: ReportError;
}

/**
 * Runs in the page. The state is tested first because "load" may have been raised already, and
 * waiting for it would then never end. The status is undefined when the browser gives none.
 */
const STATUS_ONCE_LOADED = `new Promise(resolve => {
  const tell = () => resolve(performance.getEntriesByType('navigation')[0]?.responseStatus);
  if (document.readyState === 'complete') tell();
  else addEventListener('load', tell);
})`;

/** Milliseconds. */
const CRASH_PAUSE = 60_000;
const SCRIPT_PATIENCE = 30_000;

export class AppPage extends EventEmitter<ShellPageEvents> implements ShellPage, ConnectedPage {
  readonly #connection: PageConnection;
  #accelerators: readonly Accelerator[] = [];
  #asksBeforeClosing = false;
  #modules: ModuleHost | undefined;
  /**
   * Zero lies far enough back that the first crash leads to a reload.
   */
  #lastCrash = 0;
  #address = '/';
  #isDestroyed = false;

  constructor(
    readonly id: number,
    private readonly host: PageHost,
    /** The page of the browser, prepared for its first document. */
    private readonly opened: Promise<CDPSession>,
    private readonly onWindowMoved: () => void,
  ) {
    super();
    this.#connection = new PageConnection(
      request => this.#handle(request),
      host.reportError,
      () => this.emit('document-gone'),
    );
    // Whoever waits for the page hears why it did not open.
    opened.then(
      session => {
        session.on('Inspector.targetCrashed', () => this.#recover());
        stopEndlessScripts(session, SCRIPT_PATIENCE, () => {
          host.reportError('The page did not answer', new Error('Its script was stopped.'));
        });
      },
      () => {},
    );
  }

  /**
   * A property and not a method, so that it can be handed on by itself and keeps its `this`.
   */
  readonly send: SendFunction = (channel, ...args) => {
    this.#connection.post({ kind: 'event', channel, args });
  };

  notify(event: string, payload?: unknown): void {
    this.#connection.post({ kind: 'notice', channel: event, args: [payload] });
  }

  setAccelerators(accelerators: readonly Accelerator[]): void {
    // Kept for later documents. An empty list is sent as well, since the present document may
    // still hold an earlier one.
    this.#accelerators = accelerators;
    this.notify('accelerators', accelerators);
  }

  askBeforeClosing(isWanted: boolean): void {
    if (isWanted === this.#asksBeforeClosing) return;
    this.#asksBeforeClosing = isWanted;
    this.notify('askBeforeClosing', isWanted);
  }

  async load(address: string): Promise<void> {
    // Set before the first wait, so that a crash during loading leads back to this address and not
    // to the one before.
    this.#address = address;
    const session = await this.opened;
    // "/?editor=true" is resolved against the origin, while a whole address replaces it.
    // `errorText` tells of failed navigation; an answer such as 404 counts as a success here and
    // is caught by the status below.
    const { errorText } = await session.send('Page.navigate', { url: new URL(address, this.host.origin).href });
    if (errorText) throw new Error(`"${address}" could not be loaded: ${errorText}.`);
    const status = await evaluate(session, STATUS_ONCE_LOADED).catch(error => {
      // A page that goes on to another one has loaded; a window that closes has not.
      if (session.detached) throw error;
    });
    // `destroy` may have run during the waits above.
    if (this.#isDestroyed) throw new Error(`The window was closed before it showed "${address}".`);
    // Otherwise the way back would lead to the empty page.
    await session.send('Page.resetNavigationHistory').catch(error => {
      this.host.reportError('The window still knows the pages before this one', error);
    });
    // Comes last, so the history is reset for an error page, too. With 404 the page stays in the
    // window although `load` fails; without a status, as when the page went on to another, nothing
    // is thrown.
    if (typeof status === 'number' && status >= 400) throw new Error(`"${address}" answered with status ${status}.`);
  }

  async executeJavaScript(script: string): Promise<unknown> {
    return evaluate(await this.opened, script);
  }

  openDevTools(): void {
    this.opened
      .then(async session => {
        // The command goes through the connection and not through the page's session, so it must
        // name its target. A session that has lost its connection sends nothing.
        const { targetInfo } = await session.send('Target.getTargetInfo');
        await session.connection()?.send('Target.openDevTools', { targetId: targetInfo.targetId });
      })
      .catch(error => this.host.reportError('The developer tools did not open', error));
  }

  session(): Promise<CDPSession> {
    return this.opened;
  }

  provideModules(load: (name: string) => unknown): void {
    this.#modules = new ModuleHost(load);
  }

  askModule(frame: string): Promise<string> | undefined {
    // Undefined, and not a promise, until `provideModules` has been called.
    return this.#modules?.answer(frame);
  }

  /** Takes the socket of a document that just started. */
  connect(socket: WebSocket): void {
    // First, because what follows is meant for the new document. It knows nothing of earlier
    // settings, so only a list with entries and a wanted question are sent.
    this.#connection.accept(socket);
    if (this.#accelerators.length > 0) this.setAccelerators(this.#accelerators);
    if (this.#asksBeforeClosing) this.notify('askBeforeClosing', true);
  }

  destroy(): void {
    // Set before the connection closes, so that a `load` still waiting ends with an error.
    this.#isDestroyed = true;
    this.#connection.close();
    this.emit('destroyed');
  }

  /** The browser would leave its own notice in the window. It stays there when the page crashes again and again. */
  #recover(): void {
    this.host.reportError('The page crashed', new Error('Its process has ended.'));
    const now = Date.now();
    // It may have crashed before it came to its address.
    if (now - this.#lastCrash > CRASH_PAUSE) this.load(this.#address).catch(() => {});
    // Also set when the page was not loaded again, so the pause counts from the latest crash.
    // After crashes at 0, 50 and 100 seconds only the first brings a reload; the next needs more
    // than 60 quiet seconds.
    this.#lastCrash = now;
  }

  /**
   * Channels take a single payload, services the whole list of arguments. The page goes along as
   * the sender, so that the receiver knows which one asked.
   */
  #handle({ kind, channel, args }: PageRequest): unknown {
    const { channels, services } = this.host;
    if (kind === 'send') return channels.send({ sender: this }, channel, args[0]);
    if (kind === 'invoke') return channels.invoke({ sender: this }, channel, args[0]);
    if (kind === 'call') return services.call(this, channel, args);
    return this.#hearReport(channel, args[0]);
  }

  /**
   * The values come from the document, so they are not taken as they are: only a real `true` means
   * dark, and an accelerator's id is made a text. Unknown subjects are ignored.
   */
  #hearReport(subject: string, value: unknown): void {
    if (subject === 'theme') this.host.theme.observe(value === true);
    if (subject === 'accelerator') this.emit('accelerator', String(value));
    if (subject === 'moved') this.onWindowMoved();
    if (subject === 'document-ready' || subject === 'load-finished') this.emit(subject);
  }
}
