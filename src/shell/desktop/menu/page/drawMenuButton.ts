import { pageMenuStyle } from './pageMenuStyle';

export interface MenuButton {
  host: HTMLElement;
  button: HTMLButtonElement;
  /** Covers the window and all that the page shows, as long as it is open. */
  layer: HTMLElement;
}

/** The button and the place for its menus, out of reach of the page's styles and scripts. */
export function drawMenuButton(): MenuButton {
  const host = document.createElement('div');
  // Dialogs of the page leave such elements usable.
  host.setAttribute('data-react-aria-top-layer', 'true');
  const root = host.attachShadow({ mode: 'closed', delegatesFocus: true });
  const style = new CSSStyleSheet();
  style.replaceSync(pageMenuStyle);
  root.adoptedStyleSheets = [style];

  const button = document.createElement('button');
  button.ariaLabel = 'Menu';
  button.ariaHasPopup = 'menu';
  button.ariaExpanded = 'false';
  button.innerHTML = '<svg viewBox="0 0 24 24" aria-hidden="true"><path d="M4 7h16M4 12h16M4 17h16"/></svg>';

  const layer = document.createElement('div');
  layer.className = 'layer';
  layer.popover = 'manual';
  root.append(button, layer);
  return { host, button, layer };
}
