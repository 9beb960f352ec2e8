/*
 * Installs handlers on the window that hand addresses leading elsewhere to `openOutside` and
 * cancel what the browser would do. Clicks that ask for a new window are caught as clicks; other
 * navigation is caught by the `navigate` event, which lets the own origin and downloads pass.
 * Context menus outside text fields and files that nobody takes are refused too.
 */
import { isTextField } from '../../../shared/text/isTextField';

/** Stops what an ordinary browser window does and a program's window does not. */
export function keepToPage(openOutside: (address: string) => void): void {
  window.open = address => {
    if (address) openOutside(new URL(address, document.baseURI).href);
    return null;
  };
  window.addEventListener('click', event => {
    const link = findNewWindowLink(event);
    if (!link) return;
    event.preventDefault();
    openOutside(link.href);
  });
  // The middle button.
  window.addEventListener('auxclick', event => {
    if (findLink(event)) event.preventDefault();
  });
  navigation.addEventListener('navigate', event => {
    const { url } = event.destination;
    if (new URL(url).origin === location.origin || event.downloadRequest !== null) return;
    event.preventDefault();
    openOutside(url);
  });
  window.addEventListener('contextmenu', event => {
    if (!isTextField(event.target)) event.preventDefault();
  });
  window.addEventListener('dragover', refuseFiles);
  window.addEventListener('drop', refuseFiles);
}

/** A file that no part of the page takes would replace the page. */
function refuseFiles(event: DragEvent): void {
  // A cancelled event means that a part of the page takes the file; dragged text is left alone.
  if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return;
  event.preventDefault();
  event.dataTransfer.dropEffect = 'none';
}

function findNewWindowLink(event: MouseEvent): HTMLAnchorElement | undefined {
  const link = event.defaultPrevented ? undefined : findLink(event);
  if (!link || link.hasAttribute('download')) return undefined;
  // With `_blank`, `_top` or a named frame as its target, a link goes outside even without a held
  // key.
  const opensWindow = event.ctrlKey || event.metaKey || event.shiftKey || !['', '_self'].includes(link.target);
  return opensWindow ? link : undefined;
}

function findLink(event: MouseEvent): HTMLAnchorElement | undefined {
  // The path runs from the innermost element outwards, so a click on an image finds the link
  // around it.
  return event
    .composedPath()
    .find((element): element is HTMLAnchorElement => element instanceof HTMLAnchorElement && element.href !== '');
}
