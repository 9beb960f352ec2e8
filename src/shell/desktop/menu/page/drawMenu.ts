/*
 * Builds the elements of one menu level and lists those that can be chosen. A submenu becomes a
 * single entry with an arrow; its own entries are not drawn here.
 */
import type { PageMenuEntry, PageMenuItem } from '../pageMenu';

export interface DrawnMenu {
  element: HTMLElement;
  /** What can be chosen, in order: neither lines nor disabled commands. */
  items: DrawnItem[];
}

export interface DrawnItem {
  element: HTMLElement;
  entry: PageMenuItem;
}

export function drawMenu(label: string, entries: readonly PageMenuEntry[]): DrawnMenu {
  const element = draw('menu');
  element.ariaLabel = label;
  element.tabIndex = -1;
  const items: DrawnItem[] = [];
  for (const entry of entries) {
    const isItem = entry.type !== 'separator';
    const child = isItem ? drawItem(entry) : draw('separator');
    element.append(child);
    // ariaDisabled is null unless drawItem set it. A command, a separator, a disabled command and
    // a submenu give four children but two items.
    if (isItem && !child.ariaDisabled) items.push({ element: child, entry });
  }
  return { element, items };
}

function drawItem(entry: PageMenuItem): HTMLElement {
  const item = draw('menuitem');
  // Focusable by script, but skipped by the Tab key.
  item.tabIndex = -1;
  item.append(drawPart('label', entry.label));
  if (entry.type === 'submenu') {
    item.ariaHasPopup = 'menu';
    item.ariaExpanded = 'false';
    item.append(drawPart('arrow'));
  } else {
    if (entry.keys) item.append(drawPart('keys', entry.keys));
    if (entry.isDisabled) item.ariaDisabled = 'true';
  }
  return item;
}

function draw(role: 'menu' | 'menuitem' | 'separator'): HTMLElement {
  const element = document.createElement('div');
  element.role = role;
  return element;
}

function drawPart(className: 'label' | 'keys' | 'arrow', text = ''): HTMLElement {
  const part = document.createElement('span');
  part.className = className;
  // Set as text, so markup in a label is shown and not parsed.
  part.textContent = text;
  return part;
}
