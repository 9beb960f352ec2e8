import type { PageCommand, PageMenuEntry } from '../pageMenu';
import { type DrawnItem, type DrawnMenu, drawMenu } from './drawMenu';
import { PointerPath } from './PointerPath';
import { placeMenu } from './placeMenu';
import { TypeAhead } from './TypeAhead';

/** Milliseconds that the pointer rests on an entry before its submenu opens, or crosses one on its way to another. */
const OPEN_DELAY = 90;
const CROSSING_DELAY = 300;

export interface OpenMenuOptions {
  entries: readonly PageMenuEntry[];
  /** Covers the window; the menus are drawn on it. */
  layer: HTMLElement;
  /** The menu opens under this element. */
  opener: HTMLElement;
  /** The first entry is ready to be chosen. */
  withKeyboard: boolean;
  /** Runs when the menu is to go: with the command that was chosen, or with nothing. */
  onClose(chosen?: PageCommand): void;
}

interface Level extends DrawnMenu {
  /** The entry whose submenu this is. */
  parent?: DrawnItem;
}

/** A menu on the screen with those of its submenus that are open, from the first sight to the choice. */
export class OpenMenu {
  readonly #levels: Level[] = [];
  readonly #path = new PointerPath();
  readonly #life = new AbortController();
  readonly #keys: Record<string, () => void> = {
    ArrowDown: () => this.#step(1),
    ArrowUp: () => this.#step(-1),
    ArrowRight: () => this.#openSubmenu({ withKeyboard: true }),
    ArrowLeft: () => this.#leaveSubmenu(),
    Home: () => this.#pointAt(this.#keyboardLevel().items[0]),
    End: () => this.#pointAt(this.#keyboardLevel().items.at(-1)),
    Enter: () => this.#choose({ withKeyboard: true }),
    ' ': () => this.#choose({ withKeyboard: true }),
    Escape: () => (this.#keyboardLevel().parent ? this.#leaveSubmenu() : this.options.onClose()),
    Tab: () => this.options.onClose(),
  };
  /** What has the focus; nothing as long as nobody has pointed at an entry. */
  #current: DrawnItem | undefined;
  #underPointer: DrawnItem | undefined;
  #typeAhead = new TypeAhead();
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly options: OpenMenuOptions) {
    const { layer, entries, opener, withKeyboard } = options;
    const { signal } = this.#life;
    layer.addEventListener('mousemove', event => this.#followPointer(event), { signal });
    layer.addEventListener('mouseup', event => this.#release(event), { signal });
    layer.addEventListener('click', event => event.target === layer && options.onClose(), { signal });
    this.#openLevel(drawMenu('Menu', entries), opener.getBoundingClientRect(), 'below');
    this.#keyboardLevel().element.focus();
    layer.classList.toggle('with-keyboard', withKeyboard);
    if (withKeyboard) this.#step(1);
  }

  dispose(): void {
    this.#life.abort();
    clearTimeout(this.#timer);
    this.#closeLevels(0);
  }

  pressKey(event: KeyboardEvent): void {
    this.options.layer.classList.add('with-keyboard');
    const act = this.#keys[event.key];
    if (act) {
      this.#typeAhead = new TypeAhead();
      act();
    } else if (event.key.length === 1 && !event.altKey) this.#type(event);
  }

  /** Goes to the first entry, or from an entry to the next one in this direction. */
  #step(direction: 1 | -1): void {
    const { items } = this.#keyboardLevel();
    const place = this.#current ? items.indexOf(this.#current) + direction : Math.min(direction, 0);
    this.#pointAt(items.at(place % items.length));
  }

  #type({ key, timeStamp }: KeyboardEvent): void {
    const { items } = this.#keyboardLevel();
    const labels = items.map(item => item.entry.label);
    const current = this.#current ? items.indexOf(this.#current) : -1;
    const place = this.#typeAhead.find({ letter: key, time: timeStamp, labels, current });
    if (place !== undefined) this.#pointAt(items[place]);
  }

  #followPointer(event: MouseEvent): void {
    const item = this.#itemAt(event);
    const submenu = this.#levels.at(-1);
    const isCrossing = this.#path.leadsTo(event, submenu?.parent && submenu.element.getBoundingClientRect());
    const isNew = item !== this.#underPointer;
    this.#underPointer = item;
    if (item && item !== this.#current && isCrossing) this.#wait(CROSSING_DELAY, () => this.#hover(item));
    else if (isNew) this.#hover(item);
  }

  #hover(item: DrawnItem | undefined): void {
    this.options.layer.classList.remove('with-keyboard');
    if (item) {
      this.#pointAt(item);
      this.#wait(OPEN_DELAY, () => this.#openSubmenu({ withKeyboard: false }));
    } else if (this.#current?.entry.type === 'command') {
      this.#keyboardLevel().element.focus();
      this.#current = undefined;
    }
  }

  #wait(delay: number, act: () => void): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(act, delay);
  }

  /** An entry that came to lie under the pointer without a movement was not meant. */
  #release(event: MouseEvent): void {
    if (event.button !== 0 || !this.#underPointer) return;
    this.#pointAt(this.#underPointer);
    this.#choose({ withKeyboard: false });
  }

  #choose(options: { withKeyboard: boolean }): void {
    const entry = this.#current?.entry;
    if (entry?.type === 'submenu') this.#openSubmenu(options);
    else if (entry) this.options.onClose(entry);
  }

  #pointAt(item: DrawnItem | undefined): void {
    if (!item) return;
    const level = this.#levels.findIndex(({ items }) => items.includes(item));
    clearTimeout(this.#timer);
    if (this.#levels[level + 1]?.parent !== item) this.#closeLevels(level + 1);
    this.#current = item;
    item.element.focus();
  }

  #openSubmenu({ withKeyboard }: { withKeyboard: boolean }): void {
    const parent = this.#current;
    if (parent?.entry.type !== 'submenu') return;
    clearTimeout(this.#timer);
    if (!this.#levels.some(level => level.parent === parent)) {
      parent.element.ariaExpanded = 'true';
      const menu = drawMenu(parent.entry.label, parent.entry.entries);
      this.#openLevel({ ...menu, parent }, parent.element.getBoundingClientRect(), 'beside');
    }
    if (withKeyboard) this.#pointAt(this.#levels.at(-1)?.items[0]);
  }

  #leaveSubmenu(): void {
    this.#pointAt(this.#keyboardLevel().parent);
    this.#closeLevels(this.#levels.indexOf(this.#keyboardLevel()) + 1);
  }

  #openLevel(level: Level, opener: DOMRect, side: 'below' | 'beside'): void {
    this.#levels.push(level);
    this.options.layer.append(level.element);
    placeMenu(level.element, opener, side);
  }

  #closeLevels(first: number): void {
    for (const { element, parent } of this.#levels.splice(first)) {
      element.remove();
      if (parent) parent.element.ariaExpanded = 'false';
    }
  }

  /** The menu in which the keyboard moves: that of the current entry, or else the last one that opened. */
  #keyboardLevel(): Level {
    return this.#levels.find(({ items }) => items.some(item => item === this.#current)) ?? this.#levels.at(-1)!;
  }

  #itemAt(event: MouseEvent): DrawnItem | undefined {
    const path = event.composedPath();
    return this.#levels.flatMap(({ items }) => items).find(({ element }) => path.includes(element));
  }
}
