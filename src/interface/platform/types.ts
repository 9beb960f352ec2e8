import type { Events, Invokes, Sends } from '../../shared/protocol/channels';
import type { UiCommand } from '../../shared/protocol/commands';
import type {
  OpenDialogOptions,
  OpenDialogResult,
  SaveDialogOptions,
  SaveDialogResult,
} from '../../shared/protocol/dialogs';
import type { PayloadArguments } from '../../shared/protocol/messaging';
import type { ReadSecretReply, SecretName, WriteSecretReply } from '../../shared/protocol/windows';

/** Everything that the page reaches outside itself. */
export interface Platform {
  readonly kind: 'desktop' | 'browser';
  readonly channelClient: ChannelClient;
  /** Resolves when messages can flow; a failure stays until the page reloads. */
  ready(): Promise<void>;
  readonly app: {
    getVersion(): string;
  };
  readonly shell: {
    /** Accepts web and mail addresses only. */
    openExternal(address: string): Promise<void>;
    showItemInFolder(path: string): Promise<void>;
    /** Resolves with what went wrong, or with the empty text. */
    openPath(path: string): Promise<string>;
  };
  readonly clipboard: {
    writeText(text: string): Promise<void>;
    readText(): Promise<string>;
  };
  readonly dialog: {
    showSaveDialog(options: SaveDialogOptions): Promise<SaveDialogResult>;
    showOpenDialog(options: OpenDialogOptions): Promise<OpenDialogResult>;
  };
  /** The named secrets, kept in the system's protected storage where there is one. */
  readonly secrets: {
    read(name: SecretName): Promise<ReadSecretReply>;
    /** Without a value the secret is removed. */
    write(name: SecretName, value?: string): Promise<WriteSecretReply>;
  };
  /** Where the user's own scripts load modules of the desktop program's runtime. A browser has none. */
  readonly modulesAddress?: string;
  /** Lets the menu of the window ask which commands have something to do. A browser has no such menu. */
  offerCommands?(isOffered: (command: UiCommand) => boolean): void;
  readText(path: string): Promise<string>;
  writeText(path: string, text: string): Promise<void>;
}

/** The first argument tells nothing; the payload is the second. */
export type ChannelListener<C extends keyof Events> = (event: unknown, payload: Events[C]) => void;

export interface ChannelSource {
  on<C extends keyof Events>(channel: C, listener: ChannelListener<C>): unknown;
  removeListener<C extends keyof Events>(channel: C, listener: ChannelListener<C>): unknown;
}

export interface ChannelSender {
  send<C extends keyof Sends>(channel: C, ...payload: PayloadArguments<Sends[C]>): void;
}

export interface ChannelClient extends ChannelSource, ChannelSender {
  once<C extends keyof Events>(channel: C, listener: ChannelListener<C>): unknown;
  removeAllListeners(channel: keyof Events): unknown;
  /** Calls the listeners of this page; nothing leaves it. */
  emit<C extends keyof Events>(channel: C, ...payload: PayloadArguments<Events[C]>): unknown;
  invoke<C extends keyof Invokes>(
    channel: C,
    ...payload: PayloadArguments<Invokes[C]['request']>
  ): Promise<Invokes[C]['reply']>;
}
