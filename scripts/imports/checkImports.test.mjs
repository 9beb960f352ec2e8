/*
 * Tries the import rules on small invented sources and on the real table of folders. `check` adds
 * one source to a few fixed ones and returns the faults, so a case needs no files on disk. The
 * refused cases look for parts of the message, because the advice in it is as much under test as
 * the refusal. As the real table is used, a change to its rows or wording can break these cases.
 */
import { expect, test } from 'vitest';
import { checkImports, checkTable } from './checkImports.mjs';
import { folders } from './folders.mjs';

/**
 * Kept as a constant because the first case expects this very path in its message, as the resolved
 * target with its ending.
 */
const runner = 'interface/workspace/query/run/executeQuery.ts';
/**
 * These must be free of faults themselves, or they would add to the count in each case. The index
 * of the workspace imports from its own folder, which is allowed, and gives `../workspace` an
 * `index.ts` to resolve to.
 */
const others = {
  [runner]: 'export function executeQuery() {}',
  'interface/workspace/index.ts': "export { executeQuery } from './query/run/executeQuery';",
  'interface/ui/index.ts': '',
  'interface/state/tabs/index.ts': '',
};
/**
 * The source under test comes last, so it would replace a fixed one with the same path.
 */
const check = (path, source) => checkImports(new Map(Object.entries({ ...others, [path]: source })));

test.each([
  {
    fault: 'a control that runs queries',
    path: 'interface/ui/status/Spinner.tsx',
    source: "import { Badge } from './Badge';\nimport { executeQuery } from '../../workspace/query/run/executeQuery';",
    says: [
      `src/interface/ui/status/Spinner.tsx:2 imports src/${runner}.`,
      'let whoever uses it pass the data',
      'src/interface/ui may import shared/values, shared/text, interface/utils.',
    ],
  },
  {
    fault: 'two subsystems that need each other',
    path: 'interface/codegen/dialog.ts',
    source: "import { executeQuery } from '../workspace';",
    says: ['src/interface/workspace builds on src/interface/codegen, not the other way round'],
  },
  {
    fault: 'a way around the entrance of a subsystem',
    path: 'interface/app/screens.tsx',
    source: "const load = () => import('../workspace/query/run/executeQuery');",
    says: ['Import it from src/interface/workspace, whose index.ts exports what others may use.'],
  },
  {
    fault: 'a page that knows the backend, if only its types',
    path: 'interface/state/errors.ts',
    source: "import type { Row } from '../../backend/tables/rows';",
    says: ['reaches everything outside it through src/interface/platform'],
  },
  {
    fault: 'a module that is passed on',
    path: 'backend/tables/rows.ts',
    source: "export * from '../../shell/main';",
    says: ['take what you need as an argument'],
  },
  {
    fault: 'a Node module in the page',
    path: 'interface/utils/files.ts',
    source: "import { readFile } from 'node:fs/promises';",
    says: ['imports node:fs/promises. The page reaches'],
  },
  {
    fault: 'a package in the code that runs anywhere',
    path: 'shared/text/dates.ts',
    source: "import { format } from 'date-fns';",
    says: ['src/shared runs anywhere'],
  },
  {
    fault: 'a folder that nobody gave rules',
    path: 'interface/reports/chart.ts',
    source: '',
    says: ['src/interface/reports/chart.ts lies in a folder without rules: add it to scripts/imports/folders.mjs'],
  },
])('$fault is refused with the way to go', ({ path, source, says }) => {
  const faults = check(path, source);
  // Exactly one: a second message for the same import, or one from the fixed sources, fails the
  // case.
  expect(faults).toHaveLength(1);
  for (const text of says) expect(faults[0]).toContain(text);
});

// The second value goes into a regular expression, hence the escaped star. A dynamic import counts
// as taking everything, a renamed export is reported under its original name, and a namespace is
// reported by what is made from it with `new`.
test.each([
  ["import { DynamoDBClient, QueryCommand } from '@aws-sdk/client-dynamodb';", 'DynamoDBClient'],
  ["import { STS } from '@aws-sdk/client-sts';", 'STS'],
  ["import * as aws from '@aws-sdk/client-dynamodb';\nconst client = new aws.DynamoDB({});", 'DynamoDB'],
  ["const { S3 } = await import('@aws-sdk/client-s3');", '\\*'],
  ["export { DynamoDBDocument as Table } from '@aws-sdk/lib-dynamodb';", 'DynamoDBDocument'],
])('only one file makes AWS clients: %s', (source, name) => {
  const [fault, ...more] = check('backend/tables/rows.ts', source);
  // The name must stand directly between "imports" and "from". In the first case this also proves
  // that `QueryCommand`, which is free, is not listed.
  expect(fault).toMatch(new RegExp(`imports ${name} from @aws-sdk/.* Take clients from .*awsClients\\.ts`));
  expect(more).toEqual([]);
  // The same source passes in the one file that the rule names, which shows that the place decides
  // and not the import.
  expect(check('backend/connections/awsClients.ts', source)).toEqual([]);
});

test('what the table allows passes', () => {
  // Each line is a near miss: `PutItemCommand` is made with `new` but is a command, `PutItemInput`
  // is used without `new`, `DynamoDB` is taken as a type, and the forbidden import stands in a
  // comment, which the parser skips.
  const tables = `
    import * as aws from '@aws-sdk/client-dynamodb';
    import { paginateListTables, type DynamoDB, QueryCommand } from '@aws-sdk/client-dynamodb';
    import { join } from 'node:path';
    import { dynamoDbClient } from '../connections/awsClients';
    // import { executeQuery } from '../../interface/workspace';
    const command = new aws.PutItemCommand(input as aws.PutItemInput);`;
  expect(check('backend/tables/rows.ts', tables)).toEqual([]);
  // The style sheet is not among the sources, so its folder is judged by the path as written;
  // `../workspace` resolves to the entrance that the rule demands.
  expect(check('interface/app/App.tsx', "import '../ui/styles.css';\nimport { Tabs } from '../workspace';")).toEqual(
    [],
  );
});

// The real table must be in order, and a made-up loop shows that the check can fail at all. The
// loop gives one fault, not two: only the first row names a folder below itself.
test('the table itself lets no two folders import each other', () => {
  expect(checkTable(folders)).toEqual([]);
  const loop = [
    { folder: 'backend/connections', imports: ['backend/tables'] },
    { folder: 'backend/tables', imports: ['backend/connections'] },
  ];
  expect(checkTable(loop)).toEqual([
    'src/backend/connections may import src/backend/tables, which stands below it in scripts/imports/folders.mjs.',
  ]);
});
