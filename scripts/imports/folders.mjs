/*
 * Who may import whom. The build refuses every other import, and the map in CONTRIBUTING.md is written from this table.
 * A folder may import itself and what it names here, which must stand further up: so no two folders need each other.
 */

const backendBase = ['shared', 'backend/logging', 'backend/connections'];
/**
 * The common ground of the larger parts of the page, used by the five rows from
 * `interface/codegen` to `interface/app`. An addition here opens a folder to all of them at once.
 * These rows must stay below `interface/state`, the last of the five places, or `checkTable`
 * reports them. The rows for `interface/ui` and `interface/state` need lists of their own, since
 * this one names both.
 */
const page = ['shared', 'interface/platform', 'interface/utils', 'interface/ui', 'interface/state'];

/**
 * The order is part of the rules: a new row goes below the rows it names and above those that name
 * it. As a place in `imports`, a folder covers all below it; as a row, `shared` or `shell` holds
 * just the files directly inside, because their subfolders have rows. That is why a parent stands
 * after its children. `src/backend` has no row of its own, so a file directly in it is refused.
 * `hasEntrance` makes other folders go through `index.ts`, and `instead` replaces the general
 * advice when the row's folder imports a file from a place it may not.
 */
export const folders = [
  { folder: 'shared/values', holds: 'items without loss: conversions, comparison', imports: [] },
  {
    folder: 'shared/protocol',
    holds: 'every channel with the types of what travels on it',
    imports: ['shared/values'],
  },
  {
    folder: 'shared/text',
    holds: 'texts that both sides read and write: paths, PartiQL, redaction, failures',
    imports: ['shared/values', 'shared/protocol'],
  },
  { folder: 'shared/updates', holds: 'what an update expression does', imports: ['shared/values', 'shared/text'] },
  {
    folder: 'shared/tableSettings',
    holds: 'how wanted table settings become calls, and what they may be',
    imports: ['shared/protocol', 'shared/text'],
  },
  { folder: 'shared', holds: 'links of the product', imports: [] },

  { folder: 'backend/logging', holds: 'the log', imports: ['shared'] },
  {
    folder: 'backend/connections',
    holds: 'AWS files, credentials, regions, endpoints, all AWS clients',
    imports: ['shared', 'backend/logging'],
  },
  {
    folder: 'backend/tables',
    holds: 'reading and writing items, creating and deleting tables',
    imports: backendBase,
  },
  { folder: 'backend/transfer', holds: 'imports, exports, schedules', imports: [...backendBase, 'backend/tables'] },
  { folder: 'backend/agent', holds: 'the server for AI tools', imports: [...backendBase, 'backend/tables'] },
  { folder: 'backend/messaging', holds: 'where handlers are attached to channels', imports: ['shared', 'backend'] },

  {
    folder: 'shell/desktop',
    holds: 'windows over an installed browser; knows nothing of DynamoDB',
    imports: ['shared'],
    instead: 'The windows know nothing of Sorvanta: take what you need as an argument.',
  },
  {
    folder: 'shell/browser',
    holds: "the server for the user's own browser",
    imports: ['shared', 'backend', 'shell/desktop'],
  },
  {
    folder: 'shell',
    holds: 'start-up, main window, menu',
    imports: ['shared', 'backend', 'shell/desktop', 'shell/browser'],
  },

  { folder: 'interface/platform', holds: "the page's one door to everything outside", imports: ['shared'] },
  {
    folder: 'interface/utils',
    holds: 'settings, small helpers',
    imports: ['shared', 'interface/platform'],
  },
  {
    folder: 'interface/ui',
    holds: 'the control kit; knows no table',
    imports: ['shared/values', 'shared/text', 'interface/utils'],
    instead: 'A control knows no table: let whoever uses it pass the data and the callbacks.',
  },
  { folder: 'interface/kit', holds: 'the page that shows every control', imports: ['interface/ui', 'interface/utils'] },
  {
    folder: 'interface/state',
    holds: 'stores that several screens share',
    imports: ['shared', 'interface/platform', 'interface/utils', 'interface/ui'],
  },
  {
    folder: 'interface/scripts',
    holds: 'the place where scripts run that are written at run time',
    imports: ['shared', 'interface/platform'],
    hasEntrance: true,
  },
  {
    folder: 'interface/codegen',
    holds: 'code in other languages: types, requests, templates',
    imports: page,
    hasEntrance: true,
  },
  {
    folder: 'interface/workspace',
    holds: 'query, grid, editor and pending changes of a table',
    imports: [...page, 'interface/scripts', 'interface/codegen'],
    hasEntrance: true,
  },
  {
    folder: 'interface/admin',
    holds: 'settings, transfers and metrics of tables',
    imports: [...page, 'interface/codegen', 'interface/workspace'],
    hasEntrance: true,
  },
  {
    folder: 'interface/designer',
    holds: 'models of single tables',
    imports: [...page, 'interface/codegen', 'interface/workspace'],
    hasEntrance: true,
  },
  {
    folder: 'interface/app',
    holds: 'start, header, sidebar, tabs, profiles; hosts the screens of the others',
    imports: [
      ...page,
      'interface/scripts',
      'interface/codegen',
      'interface/workspace',
      'interface/admin',
      'interface/designer',
    ],
  },
  { folder: 'interface', holds: 'where the page starts', imports: ['interface/ui', 'interface/app'] },
];

/** The way to go where an import would leave one of the four parts of the program. */
export const partBorders = {
  shared: 'Code in src/shared runs anywhere: it imports nothing but itself.',
  backend: 'The backend cannot know who hosts it: take what you need as an argument.',
  shell: 'The shell opens the page; it shares code with it only through src/shared.',
  interface: 'The page reaches everything outside it through src/interface/platform.',
};

/** Packages that only some places may import, and the way to go for the others. The first line that fits decides. */
export const packageRules = [
  {
    packages: /^@aws-sdk\//,
    // Commands, pages and errors are free; everything else may make a client.
    exceptNames: /(?:Command|Exception)$|^paginate|^waitUntil/,
    allowedIn: ['backend/connections/awsClients.ts'],
    instead:
      "Take clients from src/backend/connections/awsClients.ts: they always have the profile's credentials and proxy.",
  },
  { packages: /^@(?:aws-sdk|smithy)\//, allowedIn: ['backend'], instead: 'Only the backend speaks with AWS.' },
  { packages: /^node:/, allowedIn: ['backend', 'shell'], instead: partBorders.interface },
  {
    packages: /^@rjsf\/core$/,
    allowedIn: [],
    instead: 'Use SchemaForm of src/interface/ui/forms: this entry wants a validator that is not installed.',
  },
  {
    packages: /^react(?:$|[-/])/,
    allowedIn: ['interface'],
    instead: 'Only the page draws: send it the data on a channel.',
  },
  { packages: /./, allowedIn: ['backend', 'shell', 'interface'], instead: partBorders.shared },
];
