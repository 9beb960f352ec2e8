import { EventEmitter } from 'node:events';
import type { SystemTheme } from '../types';

/** The system's colour scheme as the pages see it: light until the first one has looked. */
export class ObservedTheme extends EventEmitter<{ changed: [] }> implements SystemTheme {
  #prefersDark = false;

  prefersDark(): boolean {
    return this.#prefersDark;
  }

  observe(prefersDark: boolean): void {
    if (prefersDark === this.#prefersDark) return;
    this.#prefersDark = prefersDark;
    this.emit('changed');
  }
}
