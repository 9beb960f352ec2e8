import type { SecretBox } from '../backend/agent/server/McpSettingsRecord';
import { ProfileStore } from '../backend/connections/store/ProfileStore';
import { handleProfilesRequest } from '../backend/connections/summaries/handleProfilesRequest';
import { logger } from '../backend/logging/logger';
import { type DesktopServices, startDesktopServices } from '../backend/messaging/desktopServices';
import { ChannelTargets } from '../shared/protocol/ChannelTargets';
import type { Events, Sends } from '../shared/protocol/channels';
import type { SendFunction } from '../shared/protocol/messaging';
import type { FollowPage } from './browser/session/BrowserSession';

/**
 * The backend of a program without a window. Exports run on schedule and AI tools are served also while nobody has the
 * program open in a browser.
 */
export class BackgroundBackend {
  readonly services: DesktopServices;
  readonly #store: ProfileStore;
  readonly #endServices: () => void;
  readonly #load: ReturnType<typeof handleProfilesRequest>;
  #lastLoad: Promise<unknown> = Promise.resolve();

  constructor({ send, secrets }: { send: SendFunction; secrets: SecretBox }) {
    this.#store = new ProfileStore(send, new ChannelTargets());
    this.#load = handleProfilesRequest(send, this.#store);
    const { services, dispose } = startDesktopServices({ store: this.#store, send, secrets });
    this.services = services;
    this.#endServices = dispose;
    this.#loadProfiles({});
  }

  /** Goes along with the page: loads the profiles as it does, and uses the sessions to which its user signs in. */
  readonly follow: FollowPage = (channel, payload) => {
    if (channel === 'PROFILES_REQUEST') this.#loadProfiles(payload);
    if (channel === 'PROFILE_RESULT') void this.#adoptSession(payload as Events['PROFILE_RESULT']);
  };

  #loadProfiles(request: unknown): void {
    const load = () => this.#load({ sender: { send: this.#store.send } }, request as Sends['PROFILES_REQUEST']);
    this.#lastLoad = this.#lastLoad.then(load);
  }

  async #adoptSession(signedIn: Events['PROFILE_RESULT']): Promise<void> {
    await this.#lastLoad;
    const own = this.#store.profiles.get(signedIn.name);
    if (signedIn.error || !own || (!own.status && !own.error)) return;
    await this.#store.reloadProfile({ profileName: own.name })?.catch(error => {
      logger.warn('A profile waits for a sign-in of its own in the background', own.name, error);
    });
  }

  dispose(): void {
    this.#endServices();
    this.#store.dispose();
  }
}
