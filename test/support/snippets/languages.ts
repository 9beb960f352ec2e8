interface SnippetLanguage {
  /** Shell commands that work where everything needed is installed, by the names of what they look for. */
  needs: Readonly<Record<string, string>>;
  fileName: string;
  /** Where the library is older than the code, or cannot be sent to another address from outside. */
  adapt?: (code: string, endpoint: string) => string;
  /** Runs the file, in a shell in its folder. */
  command: string;
}

const awsSdk = { 'the package aws-sdk': `node -e 'require("aws-sdk")'` };
/**
 * Writes script.js beside script.ts. A type error gives a failing exit code, so the && after it
 * keeps a badly typed snippet from running.
 */
const tsc =
  'node node_modules/typescript/bin/tsc --strict --skipLibCheck --types node --target es2022 --module nodenext script.ts';
/**
 * With modules off, Go resolves imports under GOPATH/src, so the folder needs no go.mod.
 */
const goEnvironment = 'GO111MODULE=off GOPATH=/usr/share/gocode GOFLAGS=-buildvcs=false';
const newtonsoft = '/usr/lib/cli/Newtonsoft.Json-5.0/Newtonsoft.Json.dll';
const rustc = 'rustc --edition 2021 -L .';
/**
 * The order counts: aws_sdk_dynamodb is compiled against aws_config, and serde_dynamo against
 * aws_sdk_dynamodb. serde_dynamo comes last, so its .rlib shows the Rust command that the whole
 * chain succeeded and need not be built again for the next snippet.
 */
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

/** How each language of the dialog is run, by its name there. */
export const snippetLanguages: Record<string, SnippetLanguage> = {
  Javascript: {
    needs: awsSdk,
    fileName: 'script.js',
    command: 'node -r ./endpoint.cjs script.js',
  },
  Typescript: {
    needs: awsSdk,
    fileName: 'script.ts',
    command: `${tsc} && node -r ./endpoint.cjs script.js`,
  },
  'Typescript (AWS SDK v3)': { needs: {}, fileName: 'script.ts', command: `${tsc} && node script.js` },
  Python: { needs: { boto3: 'python3 -c "import boto3"' }, fileName: 'script.py', command: 'python3 script.py' },
  'Golang (AWS-SDK v2)': {
    needs: { Go: 'go version', 'its AWS SDK v2': 'test -d /usr/share/gocode/src/github.com/aws/aws-sdk-go-v2' },
    fileName: 'main.go',
    // The first replacement keeps an address the snippet sets itself and only changes the field
    // that carries it. The second gives a plain NewFromConfig(cfg) the runner's endpoint.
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
    // A snippet with its own Endpoint is left alone. Otherwise the field goes into the first
    // aws.Config literal, as replace with a string changes one match.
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
