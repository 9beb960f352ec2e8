import { isRecord } from '../values/isRecord';

/**
 * What a payload must look like, as in `{ requestId: 'text', limit: 'number?', mode: ['all', 'new'] }`: a kind of value
 * for every member that its type has, with a question mark where the member may be absent, or a list of all values
 * that it may have. "any" leaves a member to whoever reads it.
 */
export type PayloadShape<Payload, Names = NameIn<Payload>> = {
  readonly [Name in Names & PropertyKey]: MemberShape<MemberIn<Payload, Name>>;
};

// A payload may be one of several records. Its shape then has the members of all of them.
type NameIn<Payload> = Payload extends unknown ? keyof Payload : never;
type MemberIn<Payload, Name> = Payload extends unknown
  ? Name extends keyof Payload
    ? Payload[Name]
    : undefined
  : never;

type MemberShape<Value> =
  | 'any'
  | readonly Value[]
  | `${KindOf<Exclude<Value, undefined>>}?`
  | (undefined extends Value ? never : KindOf<Value>);

type KindOf<Value> = [Value] extends [string]
  ? 'text'
  : [Value] extends [number]
    ? 'number'
    : [Value] extends [boolean]
      ? 'boolean'
      : [Value] extends [readonly string[]]
        ? 'texts' | 'list'
        : [Value] extends [readonly unknown[]]
          ? 'list'
          : 'record';

const isText = (value: unknown) => typeof value === 'string';

interface Kind {
  fits(value: unknown): boolean;
  empty?: unknown;
}

const KINDS: { readonly [name: string]: Kind } = {
  any: { fits: () => true },
  text: { fits: isText, empty: '' },
  number: { fits: Number.isFinite, empty: 0 },
  boolean: { fits: value => typeof value === 'boolean', empty: false },
  texts: { fits: value => Array.isArray(value) && value.every(isText), empty: [] },
  list: { fits: Array.isArray, empty: [] },
  record: { fits: isRecord, empty: {} },
};

export interface CheckedPayload<Payload> {
  /**
   * As its type says when nothing is wrong. Otherwise good for an answer only: wrong members are empty, or absent where
   * that is allowed or no value is an empty one.
   */
  payload: Payload;
  /** The names of the members that have another shape. */
  wrong: string[];
}

/** Sets what came from another process against the shape that it must have. Never fails. */
export function checkPayload<Payload extends object>(
  received: unknown,
  shape: { readonly [name: string]: string | readonly unknown[] },
): CheckedPayload<Payload> {
  const payload: { [name: string]: unknown } = isRecord(received) ? { ...received } : {};
  const wrong: string[] = [];
  for (const [name, expected] of Object.entries(shape)) {
    const { fits, empty } = kindOf(expected);
    if (fits(payload[name])) continue;
    wrong.push(name);
    payload[name] = empty;
  }
  return { payload: payload as Payload, wrong };
}

function kindOf(expected: string | readonly unknown[]): Kind {
  if (typeof expected !== 'string') return { fits: value => expected.includes(value) };
  if (!expected.endsWith('?')) return KINDS[expected]!;
  const { fits } = KINDS[expected.slice(0, -1)]!;
  return { fits: value => value === undefined || fits(value) };
}
