import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';

export interface HomeContent {
  /** Text of ~/.aws/config. The file is missing unless given, as is the next one. */
  config?: string;
  /** Text of ~/.aws/credentials. */
  credentials?: string;
  /** Texts of other files by their path in the home directory. */
  files?: Readonly<Record<string, string>>;
}

export interface Home {
  readonly directory: string;
  readonly dataDirectory: string;
  /**
   * The environment for a program at home here: that of the test without its AWS settings.
   * Code that runs in the test itself needs `vi.stubEnv('HOME', home.directory)`.
   */
  readonly environment: Readonly<Record<string, string>>;
  /** The full path of a file of the home directory. */
  path(...names: string[]): string;
  dispose(): Promise<void>;
}

/** The section of ~/.aws/config for a profile whose tables stand on a server of this machine. */
export function localProfile(name: string, url: string, region = 'eu-west-1'): string {
  return `[profile ${name}]\nregion = ${region}\nsorvanta_endpoint_url = ${url}\n`;
}

/** Makes a home directory of its own for a test, so that none reads or changes the user's. */
export async function createHome({ config, credentials, files = {} }: HomeContent = {}): Promise<Home> {
  const directory = await mkdtemp(join(tmpdir(), 'sorvanta-home-'));
  const dataDirectory = join(directory, '.sorvanta');
  const texts = { '.aws/config': config, '.aws/credentials': credentials, ...files };
  for (const [name, text] of Object.entries(texts)) {
    if (text !== undefined) await writePrivateFile(join(directory, name), text);
  }
  return {
    directory,
    dataDirectory,
    environment: {
      ...ordinaryEnvironment(),
      HOME: directory,
      USERPROFILE: directory,
      SORVANTA_DATA_DIR: dataDirectory,
    },
    path: (...names) => join(directory, ...names),
    dispose: () => rm(directory, { recursive: true, force: true, maxRetries: 3 }),
  };
}

async function writePrivateFile(path: string, text: string): Promise<void> {
  await mkdir(dirname(path), { recursive: true, mode: 0o700 });
  await writeFile(path, text, { mode: 0o600 });
}

function ordinaryEnvironment(): Record<string, string> {
  return Object.fromEntries(
    Object.entries(process.env).flatMap(([name, value]) =>
      value === undefined || /^(AWS_|SORVANTA_|XDG_\w+_HOME$)/.test(name) ? [] : [[name, value]],
    ),
  );
}
