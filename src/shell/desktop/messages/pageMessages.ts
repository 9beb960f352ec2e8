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

/** The empty page with which every window starts. The page's side of the connection begins after it. */
export const BOOT_PATH = '/boot';

/** By this name a document finds the function that tells the main process of it: a `DocumentHello` as JSON. */
export const HELLO_BINDING = '__shellHello';

export interface DocumentHello {
  /** Comes back with the document's socket, once. */
  token: string;
  prefersDark: boolean;
}

/** What the window layer puts in front of the preload script. */
export interface PreloadSettings {
  socketAddress: string;
  version: string;
}
