import { awsTime } from './clients/shareClock';

/** What signs a request. */
export interface AwsKeys {
  accessKeyId: string;
  secretAccessKey: string;
  sessionToken?: string | undefined;
  expiration?: Date | undefined;
}

/** Keys are renewed this long before they expire, so that none runs out on its way to AWS. */
const RENEWAL_MARGIN_MS = 15_000;

/**
 * Credentials that renew themselves in place: every client and table built over this object signs
 * with the new keys from then on. A subclass says where keys come from.
 */
export abstract class ManagedCredentials {
  #keys: AwsKeys | undefined;
  #renewal: Promise<void> | undefined;

  constructor(keys?: AwsKeys) {
    this.#keys = keys;
  }

  /** Gets new keys from their source. Never called twice at a time. */
  protected abstract load(): Promise<AwsKeys>;

  get accessKeyId(): string | undefined {
    return this.#keys?.accessKeyId;
  }

  get expireTime(): Date | undefined {
    return this.#keys?.expiration;
  }

  /** The file where the user can put new keys, as a path to be shown; nothing for keys that stand in no file. */
  get keysFile(): string | undefined {
    return undefined;
  }

  needsRefresh(): boolean {
    if (!this.#keys) return true;
    const expiration = this.#keys.expiration?.getTime();
    return expiration !== undefined && expiration - RENEWAL_MARGIN_MS <= awsTime();
  }

  /** The keys to sign with now, renewed first when they are missing or about to expire. */
  async get(): Promise<AwsKeys> {
    if (this.needsRefresh()) await this.refresh();
    return this.#keys!;
  }

  /** Takes keys that did not come by way of `load`. */
  protected use(keys: AwsKeys): void {
    this.#keys = keys;
  }

  /** Renews the keys, also when they are still valid. Callers at the same time share one renewal. */
  refresh(): Promise<void> {
    this.#renewal ??= this.load()
      .then(keys => this.use(keys))
      .finally(() => {
        this.#renewal = undefined;
      });
    return this.#renewal;
  }

  /** Gets other keys after AWS has refused these, as it may do long before they expire. False when there are none. */
  async renewAfterRefusal(refusedKeyId: string | undefined): Promise<boolean> {
    if (this.accessKeyId === refusedKeyId) await this.refresh();
    return this.accessKeyId !== refusedKeyId;
  }
}

/** Keys that never change, such as those of a local endpoint, or those that other credentials have at the moment. */
export class StaticCredentials extends ManagedCredentials {
  readonly #keys: AwsKeys;

  constructor(
    keys: AwsKeys,
    private readonly origin?: ManagedCredentials,
  ) {
    super(keys);
    this.#keys = keys;
  }

  override get keysFile(): string | undefined {
    return this.origin?.keysFile;
  }

  protected async load(): Promise<AwsKeys> {
    return this.#keys;
  }
}
