import { ChannelListeners } from '../../src/interface/platform/ChannelListeners';
import type { ChannelClient, Platform } from '../../src/interface/platform/types';
import type { Events, Invokes, Sends } from '../../src/shared/protocol/channels';
import type {
  OpenDialogOptions,
  OpenDialogResult,
  SaveDialogOptions,
  SaveDialogResult,
} from '../../src/shared/protocol/dialogs';
import type { PayloadArguments } from '../../src/shared/protocol/messaging';
import type { SecretName } from '../../src/shared/protocol/windows';

type Outgoing = { [C in keyof Sends]: Sends[C] } & { [C in keyof Invokes]: Invokes[C]['request'] };
type Channel = keyof Outgoing;

export interface SentMessage {
  channel: Channel;
  payload: unknown;
}

type Reply<C extends keyof Invokes> = Invokes[C]['reply'];

/**
 * Stands in for everything outside the page. Put it in place with `setPlatform(fake)` before rendering:
 *
 *   const fake = createFakePlatform();
 *   fake.onSend('PROFILES_REQUEST', () => fake.emit('PROFILES_RESULT', [profile]));
 *   fake.onInvoke('METRICS_REQUEST', request => ({ ... }));
 *
 * Wrap an `emit` of the test itself in `act`, since it redraws the page at once.
 */
export interface FakePlatform extends Platform {
  /** Every send and invoke of the page, oldest first. */
  readonly sent: SentMessage[];
  /** The payloads that the page sent on one channel, oldest first. */
  sentOn<C extends Channel>(channel: C): Outgoing[C][];
  /** A message from the backend. */
  emit<C extends keyof Events>(channel: C, ...payload: PayloadArguments<Events[C]>): void;
  /** What the backend does with a message. A second reaction takes the place of the first. */
  onSend<C extends keyof Sends>(channel: C, react: (payload: Sends[C]) => void): void;
  /** How the backend answers. An invoke without an answer is rejected. */
  onInvoke<C extends keyof Invokes>(
    channel: C,
    answer: (request: Invokes[C]['request']) => Reply<C> | Promise<Reply<C>>,
  ): void;
  /** Answers of the next dialogs, in order; without one the user cancels. */
  readonly saveDialogs: SaveDialogResult[];
  readonly openDialogs: OpenDialogResult[];
  /** The options that the page opened its dialogs with. */
  readonly dialogOptions: (SaveDialogOptions | OpenDialogOptions)[];
  /** What the page opened outside itself: addresses, files, folders. */
  readonly opened: string[];
  /** Texts of files by path, for `readText` and `writeText`. */
  readonly files: Map<string, string>;
  readonly secretValues: Map<SecretName, string>;
}

export function createFakePlatform(replacements: Partial<Platform> = {}): FakePlatform {
  const channelClient = new FakeChannelClient();
  const { sent, reactions, answers } = channelClient;
  return {
    kind: 'desktop',
    ready: async () => {},
    app: { getVersion: () => '0.0.0' },
    ...fakeShell(),
    ...fakeClipboard(),
    ...fakeDialogs(),
    ...fakeSecrets(),
    ...fakeFiles(),
    ...replacements,
    channelClient,
    sent,
    sentOn: channel =>
      sent.filter(message => message.channel === channel).map(message => message.payload) as Outgoing[typeof channel][],
    emit: (channel, ...payload) => void channelClient.emit(channel, payload[0]),
    onSend: (channel, react) => void reactions.set(channel, react),
    onInvoke: (channel, answer) => void answers.set(channel, answer),
  };
}

function fakeShell(): Pick<FakePlatform, 'shell' | 'opened'> {
  const opened: string[] = [];
  const open = async (address: string): Promise<void> => void opened.push(address);
  return {
    opened,
    shell: { openExternal: open, showItemInFolder: open, openPath: path => open(path).then(() => '') },
  };
}

function fakeClipboard(): Pick<FakePlatform, 'clipboard'> {
  let content = '';
  const writeText = async (text: string): Promise<void> => {
    content = text;
  };
  return { clipboard: { writeText, readText: async () => content } };
}

function fakeDialogs(): Pick<FakePlatform, 'dialog' | 'saveDialogs' | 'openDialogs' | 'dialogOptions'> {
  const saveDialogs: SaveDialogResult[] = [];
  const openDialogs: OpenDialogResult[] = [];
  const dialogOptions: (SaveDialogOptions | OpenDialogOptions)[] = [];
  const dialog: Platform['dialog'] = {
    showSaveDialog: async options => {
      dialogOptions.push(options);
      return saveDialogs.shift() ?? { canceled: true };
    },
    showOpenDialog: async options => {
      dialogOptions.push(options);
      return openDialogs.shift() ?? { canceled: true, filePaths: [] };
    },
  };
  return { dialog, saveDialogs, openDialogs, dialogOptions };
}

function fakeSecrets(): Pick<FakePlatform, 'secrets' | 'secretValues'> {
  const secretValues = new Map<SecretName, string>();
  const secrets: Platform['secrets'] = {
    read: async name => {
      const value = secretValues.get(name);
      return { isProtected: true, ...(value !== undefined && { value }) };
    },
    write: async (name, value) => {
      if (value) secretValues.set(name, value);
      else secretValues.delete(name);
      return { isProtected: true };
    },
  };
  return { secrets, secretValues };
}

function fakeFiles(): Pick<FakePlatform, 'readText' | 'writeText' | 'files'> {
  const files = new Map<string, string>();
  return {
    files,
    readText: async path => {
      const text = files.get(path);
      if (text === undefined) throw new Error(`ENOENT: no such file or directory, open '${path}'`);
      return text;
    },
    writeText: async (path, text) => void files.set(path, text),
  };
}

/** Keeps what the page sends, and answers as the test told it to. */
class FakeChannelClient extends ChannelListeners implements ChannelClient {
  readonly sent: SentMessage[] = [];
  readonly reactions = new Map<string, (payload: never) => void>();
  readonly answers = new Map<string, (request: never) => unknown>();

  send(channel: keyof Sends, payload?: unknown): void {
    this.sent.push({ channel, payload });
    this.reactions.get(channel)?.(payload as never);
  }

  async invoke<C extends keyof Invokes>(channel: C, payload?: unknown): Promise<Reply<C>> {
    this.sent.push({ channel, payload });
    const answer = this.answers.get(channel);
    if (!answer) throw new Error(`The test gave no answer for ${channel}: call onInvoke.`);
    return (await answer(payload as never)) as Reply<C>;
  }
}
