/*
 * Runs the text of a script against the database and turns its end into an outcome, so an error of
 * the script is returned instead of thrown. With a terminal scope, the text has to define
 * `transform`, and a list that this gives becomes rows.
 */
import type { Script, ScriptOutcome, TerminalScope } from '../scriptMessages';
import type { TerminalDb } from './createTerminalDb';
import { evaluate } from './evaluate';
import { makeNumbersCount } from './makeNumbersCount';
import { terminalNames } from './terminalNames';
import { toRows } from './toRows';

/** Runs a script to its end, which is that of its promise when it gives one. */
export async function runScript({ code, terminal }: Script, db: TerminalDb): Promise<ScriptOutcome> {
  let wasPromise = false;
  try {
    const returned = terminal ? callTransform(code, terminal, db) : evaluate(code, { db });
    // Noted before the await, so that a promise that rejects still counts as one in the catch
    // below.
    wasPromise = typeof (returned as PromiseLike<unknown> | undefined)?.then === 'function';
    const value = await returned;
    if (terminal) return { status: 'done', rows: Array.isArray(value) ? toRows(value) : undefined, wasPromise };
    if (wasPromise) console.log(value);
    return { status: 'done', wasPromise };
  } catch (thrown) {
    console.error(thrown);
    return { status: 'failed', ...describeThrown(thrown), wasPromise };
  }
}

function callTransform(code: string, terminal: TerminalScope, db: TerminalDb): unknown {
  // The line break keeps a `//` comment at the end of the code from swallowing `;transform`.
  const transform = evaluate(`${code}\n;transform`, { db, ...terminalNames(terminal) });
  if (typeof transform !== 'function') throw new TypeError('transform is not a function');
  return transform(makeNumbersCount(terminal.items));
}

function describeThrown(thrown: unknown): { text: string; hasMessage: boolean } {
  const message = typeof thrown === 'string' ? thrown : (thrown as Partial<Error> | undefined)?.message;
  if (message) return { text: String(message), hasMessage: true };
  try {
    // Undefined and functions have no JSON, so `String` steps in; a cycle or a BigInt throws and
    // ends in the catch.
    return { text: JSON.stringify(thrown) ?? String(thrown), hasMessage: false };
  } catch {
    return { text: String(thrown), hasMessage: false };
  }
}
