import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import type { ReportError } from '../../types';
import type { KeySource } from './keySources';

const CIPHER = 'aes-256-gcm';
const NONCE_LENGTH = 12;
const TAG_LENGTH = 16;

/** Encrypts texts so that they can lie in a file: with a key that stays on this computer, for this user. */
export class SecretStore {
  readonly #keys = new Map<KeySource, Promise<Buffer>>();
  #best: Promise<KeySource> | undefined;

  /** The best source comes first. */
  constructor(
    private readonly sources: readonly KeySource[],
    private readonly reportError: ReportError,
  ) {}

  /** False when no key can be kept, so that nothing can be encrypted. */
  async isAvailable(): Promise<boolean> {
    return this.#chooseSource().then(
      () => true,
      () => false,
    );
  }

  async encrypt(text: string): Promise<string> {
    const source = await this.#chooseSource();
    const nonce = randomBytes(NONCE_LENGTH);
    const cipher = createCipheriv(CIPHER, await this.#keyFrom(source), nonce);
    const encrypted = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
    return `${source.name}:${Buffer.concat([nonce, cipher.getAuthTag(), encrypted]).toString('base64')}`;
  }

  /** Fails when the text was not encrypted here, or the key is gone. */
  async decrypt(encryptedText: string): Promise<string> {
    const [name, data = ''] = encryptedText.split(':');
    const source = this.sources.find(candidate => candidate.name === name);
    if (!source) throw new Error('This is not an encrypted text.');
    const bytes = Buffer.from(data, 'base64');
    const decipher = createDecipheriv(CIPHER, await this.#keyFrom(source), bytes.subarray(0, NONCE_LENGTH), {
      authTagLength: TAG_LENGTH,
    });
    decipher.setAuthTag(bytes.subarray(NONCE_LENGTH, NONCE_LENGTH + TAG_LENGTH));
    return Buffer.concat([decipher.update(bytes.subarray(NONCE_LENGTH + TAG_LENGTH)), decipher.final()]).toString();
  }

  async #chooseSource(): Promise<KeySource> {
    this.#best ??= this.#findSource();
    // What was missing may be there next time.
    this.#best.catch(() => {
      this.#best = undefined;
    });
    return this.#best;
  }

  async #findSource(): Promise<KeySource> {
    let failure: unknown = new Error('There is no place for a key.');
    for (const source of this.sources) {
      try {
        await this.#keyFrom(source);
        if (source !== this.sources[0])
          this.reportError(`Secrets are protected less well: by the ${source.name}`, failure);
        return source;
      } catch (error) {
        failure = error;
      }
    }
    throw failure;
  }

  #keyFrom(source: KeySource): Promise<Buffer> {
    const key = this.#keys.get(source) ?? source.loadKey();
    this.#keys.set(source, key);
    key.catch(() => this.#keys.delete(source));
    return key;
  }
}
