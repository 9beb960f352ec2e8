/** What a desktop window puts into its page, as `window.__sorvantaShell`, before the scripts of the page run. */
export interface PageShell {
  readonly version: string;
  send(channel: string, payload?: unknown): void;
  /** Fails with exactly the handler's message. */
  invoke(channel: string, payload?: unknown): Promise<unknown>;
  on(channel: string, listener: (payload: unknown) => void): void;
  /** Runs a service of the main process and gives its value. */
  call(service: string, ...callArguments: unknown[]): Promise<unknown>;
  /** The window's menu asks this function whenever it opens, and greys out the commands that are not offered. */
  offerCommands(isOffered: (event: string) => boolean): void;
  /** Where scripts load modules of the main process, if the window may do that. */
  readonly modulesAddress: string;
}

declare global {
  interface Window {
    __sorvantaShell?: PageShell;
  }
}
