import type {
  ReadSecretReply,
  SecretRequest,
  WriteSecretReply,
  WriteSecretRequest,
} from '../../../../shared/protocol/windows';
import { messageOf } from '../../../../shared/text/causes';
import type { SecretStore } from './SecretStore';

/** Keeps texts across restarts. */
interface TextStore {
  getItem(name: string): Promise<unknown>;
  setItem(name: string, text: string): Promise<void>;
  removeItem(name: string): Promise<void>;
}

/** Keeps the secrets of pages by their names. Answers READ_SECRET and WRITE_SECRET; never fails. */
export class NamedSecrets {
  /** Where nothing can be encrypted, secrets last as long as the program runs. */
  readonly #unprotected = new Map<string, string>();

  /** The store holds the secrets' encrypted texts and nothing else. */
  constructor(
    private readonly secretStore: Pick<SecretStore, 'isAvailable' | 'encrypt' | 'decrypt'>,
    private readonly store: TextStore,
  ) {}

  async read({ name }: SecretRequest): Promise<ReadSecretReply> {
    const isProtected = await this.secretStore.isAvailable();
    try {
      const value = isProtected ? await this.#readProtected(name) : this.#unprotected.get(name);
      return { isProtected, ...(value && { value }) };
    } catch {
      return { isProtected, error: 'The stored secret cannot be read any more. Enter it again.' };
    }
  }

  async write({ name, value }: WriteSecretRequest): Promise<WriteSecretReply> {
    const isProtected = await this.secretStore.isAvailable();
    try {
      if (value !== undefined && typeof value !== 'string') throw new Error('A secret is a text.');
      if (!isProtected) this.#unprotected.set(name, value ?? '');
      else if (value) await this.store.setItem(name, await this.secretStore.encrypt(value));
      else await this.store.removeItem(name);
      return { isProtected };
    } catch (error) {
      const reason = messageOf(error);
      return { isProtected, error: `The secret was not stored: ${reason}` };
    }
  }

  async #readProtected(name: string): Promise<string | undefined> {
    const encrypted = await this.store.getItem(name);
    return typeof encrypted === 'string' ? this.secretStore.decrypt(encrypted) : undefined;
  }
}
