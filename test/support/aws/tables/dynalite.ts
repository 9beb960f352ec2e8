import { readFileSync } from 'node:fs';
import { createRequire, Module } from 'node:module';
import { AwsError } from '../AwsError';
import type { Members } from '../awsCall';

// The library's own server offers less than its parts, which it has no types for.
const requireFromHere = createRequire(import.meta.url);

/** One DynamoDB value as sent, such as { S: "text" }. */
export type Attribute = Readonly<Record<string, unknown>>;
export type Item = Readonly<Record<string, Attribute>>;

export interface KeyElement {
  AttributeName: string;
  KeyType: string;
}

export interface IndexRecord extends Members {
  IndexName: string;
  KeySchema: KeyElement[];
  Projection?: { ProjectionType?: string; NonKeyAttributes?: string[] };
}

/** A table as DescribeTable shows it. */
export interface TableRecord extends Members {
  TableName: string;
  TableArn: string;
  TableStatus: string;
  KeySchema: KeyElement[];
  AttributeDefinitions: { AttributeName: string; AttributeType: string }[];
  GlobalSecondaryIndexes?: IndexRecord[];
  LocalSecondaryIndexes?: IndexRecord[];
}

type Callback<T> = (error: unknown, result: T) => void;

export interface Store {
  readonly db: {
    close(callback: Callback<void>): void;
    values(range: { gte: string; lt: string }): { all(): Promise<Item[]> };
  };
  readonly tableDb: {
    awsRegion: string;
    awsAccountId: string;
    put(key: string, table: TableRecord, callback: Callback<void>): void;
  };
  getTable(name: string, mustBeActive: boolean, callback: Callback<TableRecord>): void;
  deleteIndexDb(type: 'Global', table: string, index: string, callback: Callback<void>): void;
}

interface Library {
  create(options: { createTableMs: number; updateTableMs: number; deleteTableMs: number }): Store;
  createKey(key: Item, table: TableRecord): string;
  checkConditional(input: Members, item: Item | undefined): unknown;
  itemSize(item: Item): number;
  updateIndexes(
    store: Store,
    table: TableRecord,
    before: Item | undefined,
    after: Item | undefined,
    callback: Callback<void>,
  ): void;
}

interface Validations {
  checkTypes(input: Members, types: unknown): Members;
  checkValidations(input: Members, types: unknown, custom: unknown, store: Store): void;
}

export const library: Library = loadLibrary();
const validations: Validations = requireFromHere('dynalite/validations');

/** The library takes lists and maps for different unless they are the same object, so conditions on them would fail. */
function loadLibrary(): Library {
  const path = requireFromHere.resolve('dynalite/db');
  const source = readFileSync(path, 'utf8');
  const mended = source.replace(/function valsEqual \([\s\S]*?\n}\n/, () => `const valsEqual = ${areEqual};\n`);
  if (mended === source) throw new Error('The table library has changed: see how it compares values now.');
  const module = Object.assign(new Module(path), { filename: path, paths: [] });
  module.require = createRequire(path);
  (module as unknown as { _compile(text: string, file: string): void })._compile(mended, path);
  // Its other files find this one in place of their own.
  requireFromHere.cache[path] = module;
  return module.exports;
}

/** Runs inside the library, so it uses nothing but its arguments. */
function areEqual(first: unknown, second: unknown): boolean {
  const equal = (a: unknown, b: unknown): boolean => {
    if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return a === b;
    if (Array.isArray(a) && Array.isArray(b)) {
      const isSet = typeof a[0] === 'string';
      return (
        a.length === b.length && a.every((member, index) => (isSet ? b.includes(member) : equal(member, b[index])))
      );
    }
    const names = Object.keys(a);
    const members = b as Record<string, unknown>;
    return (
      names.length === Object.keys(b).length &&
      names.every(name => Object.hasOwn(b, name) && equal((a as Record<string, unknown>)[name], members[name]))
    );
  };
  return equal(first, second);
}

const OPERATIONS = new Set([
  'BatchGetItem',
  'BatchWriteItem',
  'CreateTable',
  'DeleteItem',
  'DeleteTable',
  'DescribeTable',
  'GetItem',
  'ListTagsOfResource',
  'PutItem',
  'Query',
  'Scan',
  'TagResource',
  'UntagResource',
  'UpdateItem',
  'UpdateTable',
]);

export function isLibraryOperation(operation: string): boolean {
  return OPERATIONS.has(operation);
}

/** The input as the library's actions want it, its expressions parsed. Refuses what DynamoDB refuses. */
export function validate(store: Store, operation: string, input: Members): Members {
  const { types, custom } = requireFromHere(`dynalite/validations/${fileName(operation)}`);
  try {
    // The library deletes what it does not know: it gets a copy.
    const copy: Members = JSON.parse(JSON.stringify(input).replaceAll(LOST_NAME, KEPT_NAME));
    const checked = validations.checkTypes(copy, types);
    validations.checkValidations(checked, types, custom, store);
    return checked;
  } catch (failure) {
    throw toAwsError(failure);
  }
}

/** The library loses attributes of the first name, so within it they have the second one. */
const LOST_NAME = '"__proto__"';
const KEPT_NAME = '"\uE000proto"';

export function withOriginalNames(json: string): string {
  return json.replaceAll(KEPT_NAME, LOST_NAME);
}

export function runAction(store: Store, operation: string, validated: Members): Promise<Members> {
  const action: (store: Store, input: Members, callback: Callback<Members>) => void = requireFromHere(
    `dynalite/actions/${fileName(operation)}`,
  );
  return called(callback => action(store, validated, callback));
}

/** Waits for a function of the library that takes a callback. */
export async function called<T>(start: (callback: Callback<T>) => void): Promise<T> {
  return new Promise((resolve, reject) => {
    start((error, result) => (error ? reject(toAwsError(error)) : resolve(result)));
  });
}

function fileName(operation: string): string {
  return operation.charAt(0).toLowerCase() + operation.slice(1);
}

function toAwsError(failure: unknown): unknown {
  if (!(failure instanceof Error) || !('body' in failure)) return failure;
  const { __type, message, Message } = failure.body as { __type: string; message?: string; Message?: string };
  return new AwsError(__type.replace(/^.*#/, ''), message ?? Message ?? '');
}
