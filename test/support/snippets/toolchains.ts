import { execFile, execFileSync } from 'node:child_process';
import { cp, mkdir, mkdtemp, rm, symlink, writeFile } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import { snippetLanguages } from './languages';

const run = promisify(execFile);
const packages = fileURLToPath(new URL('../../../node_modules', import.meta.url));
const standIns = fileURLToPath(new URL('standIns', import.meta.url));

/** Compiles and runs snippets of one language, each with its requests going to the endpoint. */
export interface SnippetRunner {
  run(code: string): Promise<string>;
  dispose(): Promise<void>;
}

/** Whether the AWS CLI here is of the version that takes binary data in a form of its own. */
export const isFirstAwsCli = () => works('aws --version | grep aws-cli/1');

/** What this machine lacks to run snippets of the language, which the output then says; nothing when they can run. */
export function missingFor(language: string): string | undefined {
  const lacks = Object.entries(snippetLanguages[language]!.needs).filter(([, command]) => !works(command));
  if (lacks.length === 0) return undefined;
  const missing = lacks.map(([name]) => name).join(' and ');
  console.warn(`Code in ${language} is not run: this machine lacks ${missing}.`);
  return missing;
}

function works(command: string): boolean {
  try {
    execFileSync('sh', ['-c', command], { cwd: join(packages, '..'), stdio: 'ignore' });
    return true;
  } catch {
    return false;
  }
}

/** The profile is there for commands that name one. */
export async function snippetRunner(language: string, endpoint: string, profile = 'shop'): Promise<SnippetRunner> {
  const { fileName, command, adapt } = snippetLanguages[language]!;
  const folder = await mkdtemp(join(tmpdir(), 'sorvanta-snippets-'));
  await cp(standIns, folder, { recursive: true });
  await symlink(packages, join(folder, 'node_modules'));
  // The old library takes its address from nowhere but the program.
  await writeFile(
    join(folder, 'endpoint.cjs'),
    `require('aws-sdk').config.update({ dynamodb: { endpoint: '${endpoint}' } });`,
  );
  await mkdir(join(folder, '.aws'));
  await writeFile(
    join(folder, '.aws', 'credentials'),
    `[${profile}]\naws_access_key_id = test\naws_secret_access_key = test\n`,
  );
  const env = {
    PATH: process.env.PATH,
    // These two are kept in the user's own home.
    GOCACHE: process.env.GOCACHE ?? join(homedir(), '.cache', 'go-build'),
    RUSTUP_HOME: process.env.RUSTUP_HOME ?? join(homedir(), '.rustup'),
    HOME: folder,
    AWS_ENDPOINT_URL: endpoint,
    AWS_ACCESS_KEY_ID: 'test',
    AWS_SECRET_ACCESS_KEY: 'test',
  };
  return {
    async run(code) {
      await writeFile(join(folder, fileName), adapt?.(code, endpoint) ?? code);
      const { stdout } = await run('bash', ['-c', command], { cwd: folder, env });
      return stdout;
    },
    dispose: () => rm(folder, { recursive: true, force: true }),
  };
}
