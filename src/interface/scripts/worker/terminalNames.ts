/*
 * Builds the names that a terminal script finds beside `db`: those of its table and keys, and a
 * `require` that either loads modules or refuses. `fetch` goes through the same loader and is left
 * out when there is no address for modules.
 */
import type { TerminalScope } from '../scriptMessages';
import { createModuleLoader } from './createModuleLoader';

type RecordOfScript = { readonly [name: string]: unknown };

/** What the user's own scripts can use by name beside the database. */
export function terminalNames({ tableName, keyNames, modulesAddress }: TerminalScope): Record<string, unknown> {
  const load = modulesAddress === undefined ? refuseModule : createModuleLoader(modulesAddress);
  return {
    TableName: tableName,
    keys: keyNames,
    pkName: keyNames[0],
    skName: keyNames[1],
    // Key names that the record lacks are left out: with the keys pk and sk, { pk: 1, a: 2 } gives
    // { pk: 1 }.
    keyOf: (record: RecordOfScript) =>
      Object.fromEntries(keyNames.filter(name => Object.hasOwn(record, name)).map(name => [name, record[name]])),
    require: load,
    ...(modulesAddress !== undefined && { fetch: fetchThrough(load) }),
  };
}

/** Only the main process has a network. */
function fetchThrough(load: (name: string) => unknown) {
  return (address: string | URL, options: RequestInit = {}) => {
    // Only plain data gets there.
    const headers = Object.fromEntries(new Headers(options.headers));
    return (load('fetch') as typeof fetch)(String(address), { ...options, headers });
  };
}

function refuseModule(): never {
  throw new Error(
    'Node modules are available in the desktop terminal. In browser mode, use db for DynamoDB operations.',
  );
}
