/*
 * Holds the settings, the running HTTP server and the last start error, and brings them into line
 * with each operation. Operations pass through `#inTurn`, whose queue of one keeps them from
 * interleaving on these fields, and end with a `snapshot`. Settings are read once and cached;
 * `#change` stores new ones, and `#startServer` and `#stopServer` act on them. Inside a turn only
 * the private helpers may be called: awaiting another queued operation there would never end.
 */
import pLimit from 'p-limit';
import type { McpServerStatus, McpSettings } from '../../../shared/protocol/agent';
import type { SendFunction } from '../../../shared/protocol/messaging';
import { messageOf } from '../../../shared/text/causes';
import { isUserPort } from '../../../shared/text/ports';
import { logger } from '../../logging/logger';
import type { McpToolServerOptions } from '../tools/createMcpToolServer';
import type { McpHttpServer } from './McpHttpServer';
import { DEFAULT_SETTINGS, type McpSettingsRecord, newMcpToken } from './McpSettingsRecord';
import { mcpUrl } from './mcpEndpoint';

class McpSettingsValidationError extends Error {
  override readonly name = 'McpSettingsValidationError';
}

/**
 * `update` picks its three members by name, so a token sent along is ignored.
 */
export type McpSettingsChanges = Partial<Omit<McpSettings, 'token'>>;

export interface McpServerManagerOptions extends Omit<McpToolServerOptions, 'allowWrites' | 'onWrite'> {
  record: Pick<McpSettingsRecord, 'read' | 'write'>;
  emit: SendFunction;
}

/**
 * Runs the server for agents as its settings say. Its operations take effect one after another, in their order, and
 * each gives the state that it leaves.
 */
export class McpServerManager {
  #settings: McpSettings | undefined;
  /**
   * Set once the server listens, and cleared before its closing begins.
   */
  #running: { server: McpHttpServer; startedAt: string } | undefined;
  #lastError: string | undefined;
  readonly #inOrder = pLimit(1);
  #isDisposed = false;

  constructor(private readonly options: McpServerManagerOptions) {}

  /** Starts the server if it is meant to run. */
  init(): Promise<McpServerStatus> {
    return this.#inTurn(async () => {
      const { enabled } = await this.#loadSettings();
      if (enabled) await this.#startServer();
    });
  }

  status(): Promise<McpServerStatus> {
    return this.#inTurn(async () => void (await this.#loadSettings()));
  }

  start(): Promise<McpServerStatus> {
    return this.#inTurn(async () => {
      const { enabled } = await this.#loadSettings();
      // Stored before the start, so when storing fails no server is started.
      if (!enabled) await this.#change({ enabled: true });
      // A server that already runs is restarted by this. A failure to listen does not reject; it
      // shows in the returned state.
      await this.#startServer();
      this.#publish();
    });
  }

  stop(): Promise<McpServerStatus> {
    return this.update({ enabled: false });
  }

  /** What is forbidden ends at once, also when that cannot be stored and the operation fails. */
  update({ port, allowWrites, enabled }: McpSettingsChanges): Promise<McpServerStatus> {
    return this.#inTurn(async () => {
      // Checked before anything is touched, so a bad port leaves settings and server as they were
      // and emits nothing.
      if (port !== undefined && !isUserPort(port)) {
        throw new McpSettingsValidationError('The port must be a whole number between 1024 and 65535.');
      }
      const previous = await this.#loadSettings();
      // Comes before storing, so the server goes down even if the write fails.
      if (enabled === false) await this.#stopServer();
      try {
        // Members that were not given must be absent: an undefined one would overwrite the
        // previous value in the merge.
        const settings = await this.#change({
          ...(port !== undefined && { port }),
          ...(allowWrites !== undefined && { allowWrites: Boolean(allowWrites) }),
          ...(enabled !== undefined && { enabled: Boolean(enabled) }),
        });
        // A running server whose port stays the same is left alone, because the tools ask for
        // `allowWrites` when they need it. A move from 42971 to 42972 restarts it.
        if (!settings.enabled) await this.#stopServer();
        else if (!this.#running || settings.port !== previous.port) await this.#startServer();
      } finally {
        // A failed write may still have stopped the server or withdrawn a permission, so the
        // status goes out either way.
        this.#publish();
      }
    });
  }

  /** The old token is refused from then on. */
  regenerateToken(): Promise<McpServerStatus> {
    return this.#inTurn(async () => {
      const { enabled } = await this.#change({ token: newMcpToken() });
      // The running server keeps the token it was started with, so only a restart makes the new
      // one count.
      if (enabled) await this.#startServer();
      this.#publish();
    });
  }

  /** Stops the server and goes on with what is stored now. */
  reload(): Promise<McpServerStatus> {
    return this.#inTurn(async () => {
      await this.#stopServer();
      this.#settings = undefined;
      const { enabled } = await this.#loadSettings();
      if (enabled) await this.#startServer();
      this.#publish();
    });
  }

  async dispose(): Promise<void> {
    // Set outside the queue, so writes are barred at once and a start that has not passed its
    // check does nothing. The queued stop then closes whatever an earlier operation started.
    this.#isDisposed = true;
    await this.#inTurn(() => this.#stopServer());
  }

  /** What is known without reading anything. */
  snapshot(): McpServerStatus {
    const settings = this.#settings ?? { ...DEFAULT_SETTINGS, token: '' };
    const common = { ...settings, url: mcpUrl(this.#running?.server.port ?? settings.port) };
    if (this.#running) return { ...common, state: 'running', startedAt: this.#running.startedAt };
    return this.#lastError ? { ...common, state: 'error', error: this.#lastError } : { ...common, state: 'stopped' };
  }

  #inTurn(operation: () => Promise<void>): Promise<McpServerStatus> {
    // The snapshot is taken within the turn, before the next operation can change the state. A
    // failed operation does not block the queue.
    return this.#inOrder(async () => {
      await operation();
      return this.snapshot();
    });
  }

  async #loadSettings(): Promise<McpSettings> {
    // A failed read leaves the field undefined, so the next operation tries again.
    this.#settings ??= await this.options.record.read();
    return this.#settings;
  }

  async #change(changes: Partial<McpSettings>): Promise<McpSettings> {
    const previous = await this.#loadSettings();
    const wanted = { ...previous, ...changes };
    // While the write is pending, only restrictions count. `allowWrites` going from true to false
    // is false from here on, even if the write throws; going from false to true it stays false
    // until the write is done. Port and token keep their old values until then.
    this.#settings = {
      ...previous,
      enabled: previous.enabled && wanted.enabled,
      allowWrites: previous.allowWrites && wanted.allowWrites,
    };
    await this.options.record.write(wanted);
    this.#settings = wanted;
    return wanted;
  }

  /** Takes the place of a running server. A failure becomes a part of the state. */
  async #startServer(): Promise<void> {
    // Comes first because the old server may hold the same port. It also clears the last error.
    await this.#stopServer();
    if (this.#isDisposed) return;
    const { port, token } = await this.#loadSettings();
    try {
      // Loaded late: most users never start it.
      const [{ McpHttpServer }, { createMcpToolServer }] = await Promise.all([
        import('./McpHttpServer'),
        import('../tools/createMcpToolServer'),
      ]);
      const server = await McpHttpServer.start({
        port,
        token,
        createMcpServer: () => createMcpToolServer(this.#toolOptions()),
      });
      this.#running = { server, startedAt: new Date().toISOString() };
    } catch (error) {
      this.#lastError = messageOf(error);
      logger.error('[mcp] server failed to start', { port, error });
    }
  }

  async #stopServer(): Promise<void> {
    const running = this.#running;
    // Cleared before the wait, because `snapshot` can be called outside the queue and must not
    // show a closing server as running.
    this.#running = undefined;
    this.#lastError = undefined;
    if (!running) return;
    await running.server.close();
    logger.info('[mcp] server stopped');
  }

  #toolOptions(): McpToolServerOptions {
    const { record: _record, emit, ...options } = this.options;
    return {
      ...options,
      // A function, so that a change also reaches tools that were created before it.
      allowWrites: () => this.#settings?.allowWrites === true && !this.#isDisposed,
      onWrite: write => {
        const { tool, tablePath, operationType } = write;
        logger.info('[mcp] write performed', { tool, tablePath, operationType });
        emit('MCP_WRITE_PERFORMED', write);
      },
    };
  }

  #publish(): void {
    this.options.emit('MCP_SERVER_STATUS', this.snapshot());
  }
}
