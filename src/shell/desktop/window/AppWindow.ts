import { EventEmitter } from 'node:events';
import { setTimeout as delay } from 'node:timers/promises';
import { type CDPSession, CDPSessionEvent } from 'puppeteer-core/internal/api/CDPSession.js';
import type { Bounds, ShellWindow, ShellWindowEvents } from '../types';
import { AppPage, type PageHost } from './AppPage';
import { evaluate } from './evaluate';
import { readPlace, setState } from './windowBounds';

/** Milliseconds until a page is told again to close: a browser may forget it while the page goes to another address. */
const CLOSING_PAUSE = 300;
/** Milliseconds that a page has for storing what it has not stored yet. It may hang. */
const STORING_PATIENCE = 2000;

export class AppWindow extends EventEmitter<ShellWindowEvents> implements ShellWindow {
  readonly page: AppPage;
  #isDestroyed = false;
  #end: Promise<void> | undefined;
  #bounds: Bounds | undefined;

  constructor(
    id: number,
    private readonly host: PageHost,
    private readonly opened: Promise<CDPSession>,
  ) {
    super();
    this.page = new AppPage(id, host, opened, () => this.#control(session => this.#noteMove(session)));
    opened.then(
      session => session.once(CDPSessionEvent.Disconnected, () => this.destroy()),
      () => this.destroy(),
    );
  }

  isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  show(): void {
    this.#control(async session => {
      const { state } = await readPlace(session);
      if (state === 'minimized') await setState(session, 'normal');
      await session.send('Page.bringToFront');
    });
  }

  minimize(): void {
    this.#control(session => setState(session, 'minimized'));
  }

  close(): void {
    this.#control(session => session.send('Page.close'));
  }

  /** Completes when the page has gone. */
  destroy(): Promise<void> {
    if (!this.#end) {
      this.#isDestroyed = true;
      this.#end = this.opened.then(endPage).catch(() => {});
      this.page.destroy();
      this.emit('closed');
    }
    return this.#end;
  }

  async #noteMove(session: CDPSession): Promise<void> {
    const { state, ...bounds } = await readPlace(session);
    if (state === 'normal') this.#bounds = bounds;
    if (state === 'minimized' || !this.#bounds) return;
    this.emit('moved', { ...this.#bounds, isMaximized: state === 'maximized' });
  }

  /** Does something with the window as soon as there is one. A window that closes meanwhile is no failure. */
  #control(action: (session: CDPSession) => Promise<void>): void {
    this.opened.then(action).catch(error => {
      if (!this.#isDestroyed) this.host.reportError('The window did not obey', error);
    });
  }
}

/** Closes the page without a question to the user. It hears before that it goes. */
async function endPage(session: CDPSession): Promise<void> {
  const gone = new Promise(resolve => session.once(CDPSessionEvent.Disconnected, resolve));
  const { targetInfo } = await session.send('Target.getTargetInfo');
  // What a busy page stores only while it closes may come too late for a browser that is ended right after.
  const stored = evaluate(session, "dispatchEvent(new Event('pagehide')); 0").catch(() => {});
  await Promise.race([stored, delay(STORING_PATIENCE, undefined, { ref: false })]);
  while (!session.detached) {
    await session.connection()?.send('Target.closeTarget', { targetId: targetInfo.targetId });
    await Promise.race([gone, delay(CLOSING_PAUSE, undefined, { ref: false })]);
  }
}
