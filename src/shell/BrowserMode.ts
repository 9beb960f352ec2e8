import { settingsStore } from '../backend/connections/settings/settingsStore';
import type { DesktopServices } from '../backend/messaging/desktopServices';
import type { SendFunction } from '../shared/protocol/messaging';
import { launchBrowserServer } from './browser/launchBrowserServer';
import type { BrowserServer } from './browser/server/startBrowserServer';
import type { FollowPage } from './browser/session/BrowserSession';
import { pagePolicy, policiesOfFiles } from './contentPolicies';
import type { ProgramSettings } from './ProgramSettings';

export interface BrowserModeOptions {
  backgroundServices: DesktopServices;
  follow: FollowPage;
}
type OpenedBrowserMode = Pick<BrowserServer, 'launchUrl' | 'port' | 'close'>;

/** The program in the user's own browser, from one server at a time. */
export class BrowserMode {
  #server: BrowserServer | undefined;
  #closed: Promise<unknown> = Promise.resolve();
  #hasUnsavedChanges = false;

  constructor(
    private readonly settings: Pick<ProgramSettings, 'version' | 'interfaceDirectory' | 'browserWorkerFile'>,
  ) {}

  /** Whether the page would lose changes if the program ended now. */
  get hasUnsavedChanges(): boolean {
    return this.#hasUnsavedChanges;
  }

  async start({ backgroundServices, follow }: BrowserModeOptions): Promise<OpenedBrowserMode> {
    // The next one wants the same port: under another one the browser would not find what the page has stored.
    await this.#closed;
    const { version, interfaceDirectory, browserWorkerFile } = this.settings;
    const server = await launchBrowserServer(
      {
        rendererDirectory: interfaceDirectory,
        workerFile: browserWorkerFile,
        version,
        pagePolicy,
        policiesOfFiles: policiesOfFiles(),
        backgroundServices,
        follow: (channel, payload) => {
          if (channel === 'BROWSER_UNSAVED_CHANGES') this.#hasUnsavedChanges = payload === true;
          follow(channel, payload);
        },
      },
      settingsStore,
    );
    this.#server = server;
    return { launchUrl: server.launchUrl, port: server.port, close: () => this.close() };
  }

  /** What the backend of the main process tells every page. */
  readonly send: SendFunction = (channel, ...payload) => this.#server?.sendBackgroundEvent(channel, ...payload);

  /** Completes when the page has nothing more to write. */
  async close(): Promise<void> {
    const server = this.#server;
    this.#server = undefined;
    if (server) this.#closed = server.close();
    await this.#closed;
  }
}
