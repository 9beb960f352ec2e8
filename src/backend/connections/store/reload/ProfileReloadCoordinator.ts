import { ProfileReloadError } from '../../credentials/ProfileReloadError';

/** Sees to it that a profile is reloaded only once at a time, and not for ever. */
export class ProfileReloadCoordinator {
  readonly #running = new Map<string, AbortController>();

  constructor(private readonly timeoutMs: number) {}

  /**
   * Starts the work unless that of an earlier call for the profile still goes on: then it gives nothing. The result does
   * not wait for work that was ended by its signal.
   */
  run<Result>(profileName: string, work: (signal: AbortSignal) => Promise<Result>): Promise<Result> | undefined {
    if (this.#running.has(profileName)) return undefined;
    const controller = new AbortController();
    const { signal } = controller;
    const timer = setTimeout(() => controller.abort(this.#timeout(profileName)), this.timeoutMs);
    const cancelled = new Promise<never>((_resolve, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason));
    });
    this.#running.set(profileName, controller);
    return Promise.race([work(signal), cancelled]).finally(() => {
      clearTimeout(timer);
      this.#running.delete(profileName);
    });
  }

  /** Does nothing for a profile that is not being reloaded. */
  cancel(profileName: string, message: string): void {
    this.#running.get(profileName)?.abort(new ProfileReloadError('RELOAD_CANCELLED', message));
  }

  cancelAll(): void {
    for (const profileName of this.#running.keys()) {
      this.cancel(profileName, 'Profile reload was cancelled because the window closed.');
    }
  }

  #timeout(profileName: string): ProfileReloadError {
    const seconds = Math.ceil(this.timeoutMs / 1000);
    return new ProfileReloadError(
      'RELOAD_TIMED_OUT',
      `Reloading profile ${profileName} timed out after ${seconds} seconds. Check AWS connectivity and try again.`,
    );
  }
}
