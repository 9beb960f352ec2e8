/**
 * What a page asks. "send" and "invoke" go to the program's channels, "call" to a service of the shell;
 * "report" tells the shell itself what happened in the window.
 */
export type PageRequest =
  | { kind: 'send' | 'report'; channel: string; args: unknown[] }
  | { kind: 'invoke' | 'call'; id: number; channel: string; args: unknown[] };

/** What a page is told; "notice" goes to the shell's own page code, "event" to the page. */
export type PageMessage =
  | { kind: 'reply'; id: number; result: unknown }
  | { kind: 'reply'; id: number; error: string }
  | { kind: 'event' | 'notice'; channel: string; args: unknown[] };

/** The path at which pages open their socket. */
export const SOCKET_PATH = '/channels';

/** The path at which scripts use modules of the main process. */
export const MODULES_PATH = '/modules';

/** The empty page with which every window starts. The page's side of the connection begins after it. */
export const BOOT_PATH = '/boot';

/** What the window layer tells the preload script of a window. The addresses hold its token, which nobody else knows. */
export interface PreloadSettings {
  socketAddress: string;
  modulesAddress: string;
  version: string;
}
