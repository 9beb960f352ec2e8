/*
 * Checks the generated code by letting real readers of each language take it in: a YAML parser and
 * a table server for CloudFormation, Terraform itself, the Python parser and the TypeScript
 * compiler. One table with a setting for nearly everything, and with a hostile-looking key name,
 * runs through all of them. Where a tool is not installed, its test is skipped and says so in its
 * title. A second group tests how the model of a table is made when the description is sparse or
 * when options contradict it.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { CreateTableCommand, DynamoDBClient } from '@aws-sdk/client-dynamodb';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { startTableServer, type TableServer } from '../../../../test/support/tableServer';
import { type DescribedTable, tableModelFromCreateParams, tableModelFromDescription } from './model/tableModel';
import {
  INFRASTRUCTURE_TARGETS,
  type InfrastructureTargetId,
  renderInfrastructureCode,
} from './renderInfrastructureCode';

/**
 * Holds what could break out of a string in one of the languages: quotes, a backslash, the
 * template signs of Terraform, control characters and the end of a block comment. Every target has
 * to give it back unchanged.
 */
const ODD_NAME = 'p"k\\ ${file("/etc/passwd")} %{ if true }\f\n*/ \uffff #{1}';
const keyArn = 'arn:aws:kms:eu-west-1:123456789012:key/1';

/** Has everything that a template can say. */
const orders: DescribedTable = {
  TableName: 'orders-v2',
  KeySchema: [
    { AttributeName: 'yes', KeyType: 'RANGE' },
    { AttributeName: ODD_NAME, KeyType: 'HASH' },
  ],
  AttributeDefinitions: [
    { AttributeName: 'yes', AttributeType: 'N' },
    { AttributeName: ODD_NAME, AttributeType: 'S' },
    { AttributeName: 'place', AttributeType: 'B' },
  ],
  ProvisionedThroughput: { ReadCapacityUnits: 20, WriteCapacityUnits: 0 },
  GlobalSecondaryIndexes: [
    {
      IndexName: 'by-place',
      KeySchema: [{ AttributeName: 'place', KeyType: 'HASH' }],
      Projection: { ProjectionType: 'INCLUDE', NonKeyAttributes: ['on', 'a: b'] },
      ProvisionedThroughput: { ReadCapacityUnits: 3 },
    },
  ],
  LocalSecondaryIndexes: [
    {
      IndexName: 'local',
      KeySchema: [
        { AttributeName: ODD_NAME, KeyType: 'HASH' },
        { AttributeName: 'place', KeyType: 'RANGE' },
      ],
      Projection: { ProjectionType: 'KEYS_ONLY' },
    },
  ],
  TTLAttribute: 'null',
  StreamSpecification: { StreamEnabled: true, StreamViewType: 'NEW_IMAGE' },
  SSEDescription: { Status: 'ENABLED', KMSMasterKeyArn: keyArn },
  TableClassSummary: { TableClass: 'STANDARD_INFREQUENT_ACCESS' },
  DeletionProtectionEnabled: true,
  Tags: [{ Key: 'team', Value: '' }],
};

/**
 * True when the command cannot be started and also when it ends with an error, since execFileSync
 * throws in both cases. A Python without the yaml module therefore counts as missing for the first
 * check below but not for the second.
 */
function missing(command: string, ...words: string[]): boolean {
  try {
    execFileSync(command, words, { stdio: 'ignore' });
    return false;
  } catch {
    return true;
  }
}

const noYaml = missing('python3', '-c', 'import yaml');
const noPython = missing('python3', '--version');
const noTerraform = missing('terraform', '-version');

describe('the code of a table', () => {
  // Goes the whole way from description to code, with the default options.
  const codeFor = (target: InfrastructureTargetId, table = orders) =>
    renderInfrastructureCode(tableModelFromDescription(table), target);
  let folder: string;
  let server: TableServer;
  // Folder and server are shared by the tests of this group, which is fine as long as they use
  // different files and tables.
  beforeAll(async () => {
    folder = mkdtempSync(join(tmpdir(), 'sorvanta-infrastructure-'));
    server = await startTableServer();
  });
  afterAll(async () => {
    rmSync(folder, { recursive: true });
    await server.close();
  });
  // Returns what the command prints and throws when it fails, so a syntax error in the generated
  // code fails the test. The two variables keep Terraform from using the settings of the user and
  // from looking for a newer version.
  const run = (command: string, words: string[], input: string) =>
    execFileSync(command, words, {
      input,
      cwd: folder,
      encoding: 'utf8',
      env: { ...process.env, TF_CLI_CONFIG_FILE: '/dev/null', CHECKPOINT_DISABLE: '1' },
    });

  test.skipIf(noYaml)(
    `CloudFormation creates the same table${noYaml ? ' (skipped: no Python with yaml)' : ''}`,
    async () => {
      // Converts YAML to JSON, so that the test sees the values as a YAML parser understands them.
      const script = 'import json, sys, yaml; print(json.dumps(yaml.safe_load(sys.stdin)))';
      const template = JSON.parse(run('python3', ['-c', script], codeFor('cloudformation')));
      const { Type, DeletionPolicy, Properties } = template.Resources.OrdersV2Table;
      expect([Type, DeletionPolicy]).toEqual(['AWS::DynamoDB::Table', 'Retain']);

      // These three are taken out because CreateTable wants them in another shape or not at all:
      // encryption is switched on by Enabled instead of SSEEnabled, a stream needs StreamEnabled,
      // and time to live is set by a separate call. All other properties must fit the command as
      // they are.
      const { SSESpecification, StreamSpecification, TimeToLiveSpecification, ...params } = Properties;
      // The client signs its requests and so needs credentials, also for a test server.
      const credentials = { accessKeyId: 'a', secretAccessKey: 'b' };
      const client = new DynamoDBClient({ endpoint: server.url, region: 'eu-west-1', credentials });
      const { TableDescription } = await client.send(
        new CreateTableCommand({
          ...params,
          SSESpecification: { Enabled: SSESpecification.SSEEnabled, KMSMasterKeyId: SSESpecification.KMSMasterKeyId },
          StreamSpecification: { StreamEnabled: true, ...StreamSpecification },
        }),
      );
      // The description lists the sort key before the partition key, but the template must put the
      // partition key first. The 0 write units of the description become the default of 5.
      expect(TableDescription).toMatchObject({
        KeySchema: [{ AttributeName: ODD_NAME }, { AttributeName: 'yes' }],
        GlobalSecondaryIndexes: [{ Projection: { NonKeyAttributes: ['on', 'a: b'] } }],
        LocalSecondaryIndexes: [{ IndexName: 'local' }],
        ProvisionedThroughput: { ReadCapacityUnits: 20, WriteCapacityUnits: 5 },
      });
      // An attribute that is called "null" must be quoted in the template, or the parser would
      // give no name at all.
      expect(TimeToLiveSpecification).toEqual({ AttributeName: 'null', Enabled: true });
      expect(params.Tags).toEqual([{ Key: 'team', Value: '' }]);
    },
  );

  test.skipIf(noTerraform)(
    `Terraform calculates nothing in a name${noTerraform ? ' (skipped: no terraform)' : ''}`,
    () => {
      const code = codeFor('terraform');
      // Only the exit matters here: formatting fails when the code cannot be parsed.
      run('terraform', ['fmt', '-'], code);
      // Takes the expression after the first hash_key as it stands, quotes and escapes included.
      const [, name = ''] = /hash_key +=(.*)/.exec(code) ?? [];
      // The console evaluates the expression, so a template sign left unescaped would be
      // calculated. Base64 brings the control characters through the printed output intact.
      const [, encoded = ''] = /"(.*)"/.exec(run('terraform', ['console'], `base64encode(${name})`)) ?? [];
      expect(Buffer.from(encoded, 'base64').toString()).toBe(ODD_NAME);
    },
  );

  test.skipIf(noPython)(`Python reads the stack${noPython ? ' (skipped: no Python)' : ''}`, () => {
    // Lists every constant that Python finds in the syntax tree, so texts are compared after their
    // escapes have been resolved. Nothing is run, and the CDK need not be installed.
    const script = `
import ast, json, sys
tree = ast.parse(sys.stdin.read())
print(json.dumps([node.value for node in ast.walk(tree) if isinstance(node, ast.Constant)]))`;
    const constants = JSON.parse(run('python3', ['-c', script], codeFor('cdk-python')));
    // The order of the constants does not matter, only that each of these occurs: names, a
    // capacity and both booleans in Python's own form.
    expect(constants).toEqual(expect.arrayContaining([ODD_NAME, 'OrdersV2TableKey', keyArn, 20, true, false]));
  });

  test('TypeScript reads the stack', () => {
    writeFileSync(join(folder, 'stack.ts'), codeFor('cdk-ts'));
    const compiler = resolve('node_modules/typescript/bin/tsc');
    // Types are not checked and imports not followed, so the CDK is not needed; a syntax error
    // still makes the compiler fail.
    run(process.execPath, [compiler, '--noCheck', '--noResolve', '--module', 'esnext', 'stack.ts'], '');
    const [, name = ''] =
      /partitionKey: \{ name: (.*), type: dynamodb.AttributeType.STRING/.exec(codeFor('cdk-ts')) ?? [];
    // The name is written as a literal in double quotes that JSON can read as well, which undoes
    // the escapes.
    expect(JSON.parse(name)).toBe(ODD_NAME);
  });

  test.each(INFRASTRUCTURE_TARGETS)('$label: comments and capacities are left out where they say nothing', ({ id }) => {
    // The capacities of the table and its index are still in the description; the billing mode
    // must outweigh them.
    const model = tableModelFromDescription({ ...orders, BillingModeSummary: { BillingMode: 'PAY_PER_REQUEST' } });
    const code = renderInfrastructureCode(model, id, { comments: false });
    // With comments off, the very first line has to be code.
    expect(code).toMatch(/^(?:import|from|AWSTemplateFormatVersion:|resource) /);
    expect(code).not.toMatch(/^\s*(?:\/\/|# )|capacity|throughput/im);
    // Exactly one line break at the end.
    expect(code).toMatch(/[^\n]\n$/);
  });

  test.each(INFRASTRUCTURE_TARGETS)('$label: says that the key may be one that AWS owns', ({ id }) => {
    expect(codeFor(id)).toMatch(/^(?:\/\/|#) If the KMS key is AWS's own/m);
    // Without a key in the description there is nothing to warn about, so the word must not appear
    // anywhere.
    expect(codeFor(id, { ...orders, SSEDescription: undefined })).not.toContain('KMS');
  });

  test("the removal policy is the user's choice, except for Terraform", () => {
    // Takes any text as target, so that the unknown one at the end can be tried too.
    const render = (id: string) =>
      renderInfrastructureCode(tableModelFromDescription(orders), id, { removalPolicy: 'DESTROY' });
    expect(render('cdk-ts')).toContain('removalPolicy: cdk.RemovalPolicy.DESTROY,');
    expect(render('cdk-python')).toContain('# The table and its data are deleted together with the stack.');
    // Two matches, because CloudFormation has one policy for deleting a resource and another for
    // replacing it.
    expect(render('cloudformation').match(/Policy: Delete/g)).toHaveLength(2);
    // Rendered with DESTROY on one side and the default on the other: the same code shows that
    // Terraform ignores the policy.
    expect(render('terraform')).toBe(codeFor('terraform'));
    expect(() => render('pulumi')).toThrow('Unsupported infrastructure target: pulumi');
  });
});

describe('what a table leaves open', () => {
  // What both ways to a model fall back on. toEqual passes over members that are undefined, so
  // sort key, capacities, stream and key may be absent or undefined here.
  const empty = {
    tableName: 'Table',
    partitionKey: { name: 'pk', type: 'S' },
    globalSecondaryIndexes: [],
    localSecondaryIndexes: [],
    attributeDefinitions: [{ name: 'pk', type: 'S' }],
    billingMode: 'PAY_PER_REQUEST',
    deletionProtection: false,
    pointInTimeRecovery: false,
    tableClass: 'STANDARD',
    encryption: 'DEFAULT',
    tags: [],
  };

  test('has a default, also when nothing is known', () => {
    expect(tableModelFromDescription({})).toEqual(empty);
    expect(tableModelFromCreateParams({})).toEqual(empty);
  });

  // Each title completes "never" with the mistake that the case rules out. In the first, 5 read
  // units without a billing mode mean a provisioned table, and 0 write units count as not known.
  test.each<{ fault: string; table: DescribedTable; model: object }>([
    {
      fault: 'takes an old table without a billing mode for one that is paid by request',
      table: { ProvisionedThroughput: { ReadCapacityUnits: 5, WriteCapacityUnits: 0 } },
      model: { billingMode: 'PROVISIONED', readCapacity: 5, writeCapacity: undefined },
    },
    {
      fault: 'shows a stream that is switched off',
      table: { StreamSpecification: { StreamEnabled: false, StreamViewType: 'NEW_IMAGE' } },
      model: { streamViewType: undefined },
    },
    {
      fault: 'names the key of an encryption that is not on yet',
      table: { SSEDescription: { Status: 'ENABLING', KMSMasterKeyArn: keyArn } },
      model: { encryption: 'DEFAULT' },
    },
  ])('never $fault', ({ table, model }) => {
    // Compares only the members that the case names; one that is listed as undefined must not have
    // a value.
    expect(tableModelFromDescription(table)).toMatchObject(model);
  });

  test('the user decides over what the description says', () => {
    // All of these are empty or false on purpose: they must win over the tags, the protection and
    // the recovery of the table, and not be taken for "not given".
    const options = { tags: [], deletionProtection: false, pointInTimeRecovery: false };
    const ContinuousBackupsDescription = { PointInTimeRecoveryDescription: { PointInTimeRecoveryStatus: 'ENABLED' } };
    const table = { ...orders, ContinuousBackupsDescription };
    // First without options, to show that the description does switch both on; otherwise the next
    // check would prove little.
    expect(tableModelFromDescription(table)).toMatchObject({ pointInTimeRecovery: true, deletionProtection: true });
    expect(tableModelFromDescription(table, options)).toMatchObject(options);
  });
});
