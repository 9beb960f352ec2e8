import { execFile, execFileSync } from 'node:child_process';
import { cp, mkdir, mkdtemp, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';

const run = promisify(execFile);
const packages = fileURLToPath(new URL('../../../node_modules', import.meta.url));
const standIns = fileURLToPath(new URL('standIns', import.meta.url));

interface Toolchain {
  /** Shell commands that work where everything needed is installed, by the names of what they look for. */
  needs: Readonly<Record<string, string>>;
  fileName: string;
  /** Where the library is older than the code, or cannot be sent to another address from outside. */
  adapt?: (code: string, endpoint: string) => string;
  /** Runs the file, in a shell in its folder. */
  command: string;
}

const node = 'node -e \'require("aws-sdk")\'';
const tsc =
  'node node_modules/typescript/bin/tsc --strict --skipLibCheck --types node --target es2022 --module nodenext script.ts';
const goEnvironment = 'GO111MODULE=off GOPATH=/usr/share/gocode GOFLAGS=-buildvcs=false';
const newtonsoft = '/usr/lib/cli/Newtonsoft.Json-5.0/Newtonsoft.Json.dll';
const rustc = 'rustc --edition 2021 -L .';
const rustCrates = [
  `${rustc} --crate-type proc-macro --crate-name serde macros.rs`,
  `${rustc} --crate-type proc-macro --crate-name tokio macros.rs`,
  `${rustc} --crate-type lib aws_config.rs`,
  `${rustc} --crate-type lib --extern aws_config aws_sdk_dynamodb.rs`,
  `${rustc} --crate-type lib serde_json.rs`,
  `${rustc} --crate-type lib --extern aws_sdk_dynamodb serde_dynamo.rs`,
].join(' && ');
const rustExterns = ['aws_config', 'aws_sdk_dynamodb', 'serde_dynamo', 'serde_json', 'serde', 'tokio'].map(
  name => `--extern ${name}`,
);

/** By the names of the languages in the dialog. */
const toolchains: Record<string, Toolchain> = {
  Javascript: {
    needs: { 'the package aws-sdk': node },
    fileName: 'script.js',
    command: 'node -r ./endpoint.cjs script.js',
  },
  Typescript: {
    needs: { 'the package aws-sdk': node },
    fileName: 'script.ts',
    command: `${tsc} && node -r ./endpoint.cjs script.js`,
  },
  'Typescript (AWS SDK v3)': { needs: {}, fileName: 'script.ts', command: `${tsc} && node script.js` },
  Python: { needs: { boto3: 'python3 -c "import boto3"' }, fileName: 'script.py', command: 'python3 script.py' },
  'Golang (AWS-SDK v2)': {
    needs: { Go: 'go version', 'its AWS SDK v2': 'test -d /usr/share/gocode/src/github.com/aws/aws-sdk-go-v2' },
    fileName: 'main.go',
    adapt: (code, endpoint) =>
      code
        .replace(/BaseEndpoint = aws\.String\((.*)\)/, 'EndpointResolver = dynamodb.EndpointResolverFromURL($1)')
        .replace(
          'NewFromConfig(cfg)',
          `NewFromConfig(cfg, dynamodb.WithEndpointResolver(dynamodb.EndpointResolverFromURL("${endpoint}")))`,
        ),
    command: `${goEnvironment} go run main.go`,
  },
  Golang: {
    needs: { Go: 'go version', 'its AWS SDK': 'test -d /usr/share/gocode/src/github.com/aws/aws-sdk-go' },
    fileName: 'main.go',
    adapt: (code, endpoint) =>
      code.includes('Endpoint: ')
        ? code
        : code.replace('&aws.Config{', `&aws.Config{\n\t\tEndpoint: aws.String("${endpoint}"),`),
    command: `${goEnvironment} go run main.go`,
  },
  Rust: {
    needs: { Rust: 'rustc --version' },
    fileName: 'main.rs',
    command: `{ test -e libserde_dynamo.rlib || { ${rustCrates}; }; } && ${rustc} ${rustExterns.join(' ')} main.rs && ./main`,
  },
  'C# (.NET AWS SDK v3)': {
    needs: { Mono: 'mcs --version && mono --version', 'Newtonsoft.Json': `test -e ${newtonsoft}` },
    fileName: 'Program.cs',
    command: `cp -n ${newtonsoft} . && mcs -r:Newtonsoft.Json.dll Program.cs DynamoDB.cs && mono Program.exe`,
  },
  'Bash (CLI)': { needs: { 'the AWS CLI': 'aws --version' }, fileName: 'script.sh', command: 'bash script.sh' },
};

/** Compiles and runs snippets of one language, each with its requests going to the endpoint. */
export interface SnippetRunner {
  run(code: string): Promise<string>;
  dispose(): Promise<void>;
}

/** Whether the AWS CLI here is of the version that takes binary data in a form of its own. */
export const isFirstAwsCli = () => works('aws --version | grep aws-cli/1');

/** What this machine lacks to run snippets of the language; nothing when they can run. */
export function missingFor(language: string): string | undefined {
  const lacks = Object.entries(toolchains[language]!.needs).filter(([, command]) => !works(command));
  return lacks.length > 0 ? lacks.map(([name]) => name).join(' and ') : undefined;
}

function works(command: string): boolean {
  try {
    execFileSync('sh', ['-c', command], { cwd: join(packages, '..'), stdio: 'ignore' });
    return true;
  } catch {
    return false;
  }
}

export async function snippetRunner(language: string, endpoint: string, profile = 'shop'): Promise<SnippetRunner> {
  const { fileName, command, adapt } = toolchains[language]!;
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
    // The tools keep what they need again in the user's own home.
    GOCACHE: join(tmpdir(), 'sorvanta-go-cache'),
    RUSTUP_HOME: process.env.RUSTUP_HOME ?? `${process.env.HOME}/.rustup`,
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
