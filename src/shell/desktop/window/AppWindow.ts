import { EventEmitter } from 'node:events';
import { type CDPSession, CDPSessionEvent } from 'puppeteer-core/internal/api/CDPSession.js';
import type { Bounds, ShellWindow, ShellWindowEvents } from '../types';
import { AppPage, type PageHost } from './AppPage';
import { readPlace, setState } from './windowBounds';

export class AppWindow extends EventEmitter<ShellWindowEvents> implements ShellWindow {
  readonly page: AppPage;
  #isDestroyed = false;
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

  destroy(): void {
    if (this.#isDestroyed) return;
    this.close();
    this.#isDestroyed = true;
    this.page.destroy();
    this.emit('closed');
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
