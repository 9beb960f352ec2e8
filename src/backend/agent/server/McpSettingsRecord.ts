import { randomBytes } from 'node:crypto';
import type { McpSettings } from '../../../shared/protocol/agent';
import { readMember } from '../../../shared/text/causes';
import { isUserPort } from '../../../shared/text/ports';
import type { KeyValueStore } from '../../connections/settings/openKeyValueStore';
import { logger } from '../../logging/logger';

/** Keeps texts unreadable for everybody else. */
export interface SecretBox {
  isAvailable(): Promise<boolean>;
  encrypt(text: string): Promise<string>;
  decrypt(encryptedText: string): Promise<string>;
}

const KEY = 'mcpServer';
const SHORTEST_TOKEN = 16;

export const DEFAULT_SETTINGS = { enabled: false, port: 41_961, allowWrites: false } as const;

export function newMcpToken(): string {
  return randomBytes(32).toString('base64url');
}

/**
 * The server's settings as they are stored. The token lies there encrypted; where nothing can be encrypted it is not
 * stored at all, and each start of the program makes a new one.
 */
export class McpSettingsRecord {
  constructor(
    private readonly store: Pick<KeyValueStore, 'getItem' | 'setItem'>,
    private readonly secrets?: SecretBox | undefined,
  ) {}

  /** Whatever is stored, the settings are sound, and stored so from then on. */
  async read(): Promise<McpSettings> {
    const stored = await this.store.getItem(KEY);
    const port = readMember(stored, 'port');
    const encrypted = readMember(stored, 'encryptedToken');
    const token = typeof encrypted === 'string' ? await this.#decrypt(encrypted) : readMember(stored, 'token');
    const settings: McpSettings = {
      enabled: readMember(stored, 'enabled') === true,
      port: isUserPort(port) ? port : DEFAULT_SETTINGS.port,
      allowWrites: readMember(stored, 'allowWrites') === true,
      token: typeof token === 'string' && token.length >= SHORTEST_TOKEN ? token : newMcpToken(),
    };
    const isSound = typeof encrypted === 'string' && settings.token === token && settings.port === port;
    if (!isSound) await this.write(settings);
    return settings;
  }

  async write({ token, ...settings }: McpSettings): Promise<void> {
    const canEncrypt = await this.secrets?.isAvailable();
    const encryptedToken = canEncrypt ? await this.secrets?.encrypt(token) : undefined;
    await this.store.setItem(KEY, { ...settings, ...(encryptedToken && { encryptedToken }) });
  }

  async #decrypt(encrypted: string): Promise<string | undefined> {
    try {
      return await this.secrets?.decrypt(encrypted);
    } catch (error) {
      logger.warn('[mcp] the stored token cannot be read any more and is replaced', error);
      return undefined;
    }
  }
}
