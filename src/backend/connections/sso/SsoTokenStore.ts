import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { openKeyValueStore } from '../settings/openKeyValueStore';
import { type SsoOptions, scopesOf, sessionKeyOf } from './SsoOptions';
import { type SsoToken, toSsoToken } from './SsoToken';

const directory = () => join(homedir(), '.sorvanta-aws-sso-client-credentials');
const store = openKeyValueStore(directory);

/** What earlier sign-ins left for this one. */
export class SsoTokenStore {
  readonly #tokenKey: string;
  readonly #roleKey: string;
  readonly #registrationKey: string;

  constructor(options: SsoOptions) {
    const session = sessionKeyOf(options);
    this.#tokenKey = `ssoToken_${session}`;
    this.#roleKey = `roleCredentials_${session}_${options.accountId}_${options.roleName}`;
    this.#registrationKey = `clientRegistration_${session}_${options.ssoRegion}_${scopesOf(options).join('+')}`;
  }

  /** Whether any sign-in ever left something. */
  static exists(): boolean {
    return existsSync(directory());
  }

  /** Fails when nothing can be stored. */
  ready(): Promise<void> {
    return store.ready();
  }

  async readToken(): Promise<SsoToken | undefined> {
    return toSsoToken(await readItem(this.#tokenKey));
  }

  saveToken(token: SsoToken): Promise<void> {
    return store.setItem(this.#tokenKey, token);
  }

  /** Remembers that AWS refused this access token. What renews it stays. */
  async expireToken(accessToken: string): Promise<void> {
    const token = await this.readToken();
    if (token?.accessToken === accessToken) await this.saveToken({ ...token, expiresAt: 0 });
  }

  /** The answer of AWS that was saved last, if any. */
  readRoleCredentials(): Promise<unknown> {
    return readItem(this.#roleKey);
  }

  saveRoleCredentials(answer: object): Promise<void> {
    return store.setItem(this.#roleKey, answer);
  }

  /** The answer of AWS that was saved last, if any. */
  readRegistration(): Promise<unknown> {
    return readItem(this.#registrationKey);
  }

  saveRegistration(answer: object): Promise<void> {
    return store.setItem(this.#registrationKey, answer);
  }
}

/** A damaged entry counts as none: the next sign-in replaces it. */
function readItem(key: string): Promise<unknown> {
  return store.getItem(key).catch(() => undefined);
}
