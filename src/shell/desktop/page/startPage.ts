import { installPageMenu } from '../menu/page/installPageMenu';
import { BOOT_PATH, type PreloadSettings } from '../messages/pageMessages';
import type { Accelerator, PageLink } from '../types';
import { keepToPage } from './keepToPage';
import { PageSocket } from './PageSocket';
import { reportWindow } from './reportWindow';
import { stayOnScreen } from './stayOnScreen';
import { watchKeys } from './watchKeys';

/** Gives a document its side of the program. Runs in every frame, before the scripts of the page. */
export function startPage({ socketAddress, modulesAddress, version }: PreloadSettings): void {
  // Frames inside the page have no channels.
  if (window !== window.top || location.pathname === BOOT_PATH) return;
  const socket = new PageSocket(new WebSocket(socketAddress));
  const report = (subject: string, value?: unknown) => socket.tell('report', subject, value);
  const link: PageLink = {
    call: (service, ...callArguments) => socket.ask('call', service, callArguments),
    listen: (event, listener) => socket.listen('notice', event, listener),
  };

  let isOffered = (_event: string) => true;
  Object.assign(window, {
    __sorvantaShell: {
      version,
      send: (channel: string, payload?: unknown) => socket.tell('send', channel, payload),
      invoke: (channel: string, payload?: unknown) => socket.ask('invoke', channel, [payload]),
      on: (channel: string, listener: (payload: unknown) => void) => socket.listen('event', channel, listener),
      call: link.call,
      offerCommands: (answer: typeof isOffered) => {
        isOffered = answer;
      },
      modulesAddress,
    },
  });

  let accelerators: readonly Accelerator[] = [];
  link.listen('accelerators', list => {
    accelerators = list as Accelerator[];
  });
  // An open menu closes before the command of the pressed keys takes the focus.
  installPageMenu(link, event => isOffered(event));
  watchKeys(
    () => accelerators,
    ({ id, event }) => (event ? socket.raise(event) : report('accelerator', id)),
  );
  let asksBeforeClosing = false;
  link.listen('askBeforeClosing', isWanted => {
    asksBeforeClosing = isWanted === true;
  });
  window.addEventListener('beforeunload', event => {
    // The program only asks the page whether it has changes of its own.
    if (asksBeforeClosing && event.isTrusted) event.preventDefault();
  });
  keepToPage(address => void link.call('openExternal', address));
  // Before that the page knows neither the screen nor its own place.
  window.addEventListener('load', stayOnScreen);
  reportWindow(report);
}
