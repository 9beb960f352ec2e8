/*
 * Gives scripts a database object whose methods send nothing by themselves: they return requests
 * that start on the first wait. The reply then passes through unwrapTerminalReply, which either
 * throws the error it carries or prepares the numbers of the result for calculation. Sets are
 * built locally, without a call.
 */
import {
  TERMINAL_DB_METHODS,
  type TerminalDbMethod,
  type TerminalReply,
  type TerminalRequest,
} from '../../../shared/protocol/tableTools';
import { makeNumbersCount } from './makeNumbersCount';

type Invoke = (request: Omit<TerminalRequest, 'tablePath'>) => Promise<TerminalReply | undefined>;

/** A call that is sent when somebody first waits for it, and only once. */
export interface DbRequest extends PromiseLike<unknown> {
  promise(): Promise<unknown>;
  catch: Promise<unknown>['catch'];
  finally: Promise<unknown>['finally'];
}

export type TerminalDb = Record<TerminalDbMethod, (params: TerminalRequest['params']) => DbRequest> & {
  createSet(values: unknown): { wrapperName: 'Set'; values: unknown[]; type: string };
};

/**
 * Carries the code and status beside the message, so that scripts can tell failures apart.
 */
class TerminalDbError extends Error {
  readonly code: string | undefined;
  readonly statusCode: number | undefined;

  constructor({ message, name, code, statusCode }: NonNullable<TerminalReply['error']>) {
    super(message);
    this.name = name ?? 'TerminalDbError';
    this.code = code;
    this.statusCode = statusCode;
  }
}

/** The database as scripts know it from the document client of AWS. */
export function createTerminalDb(invoke: Invoke): TerminalDb {
  // The closure keeps the method and params until the request is awaited; a request that nobody
  // waits for is dropped unsent.
  const methods = TERMINAL_DB_METHODS.map(method => [
    method,
    (params: TerminalRequest['params']) => createRequest(() => invoke({ method, params })),
  ]);
  return { ...Object.fromEntries(methods), createSet };
}

function createRequest(send: () => Promise<TerminalReply | undefined>): DbRequest {
  let sent: Promise<unknown> | undefined;
  const promise = () => {
    // Later waits get the same promise, so awaiting a put twice writes once. Starting from a
    // resolved promise turns an exception that send throws at once into a rejection.
    sent ??= Promise.resolve().then(send).then(unwrapTerminalReply);
    return sent;
  };
  return {
    promise,
    // biome-ignore lint/suspicious/noThenProperty: scripts may await the request itself
    then: (onResult, onFailure) => promise().then(onResult, onFailure),
    // Attaching a handler counts as waiting, so this sends the call as well.
    catch: onFailure => promise().catch(onFailure),
    finally: onEnd => promise().finally(onEnd),
  };
}

function unwrapTerminalReply(reply: TerminalReply | undefined): unknown {
  if (reply?.error) throw new TerminalDbError(reply.error);
  return makeNumbersCount(reply?.result);
}

function createSet(given: unknown): ReturnType<TerminalDb['createSet']> {
  const values = Array.isArray(given) ? given : [given];
  // The first value decides for the whole set: [1, 2] gives "Number", while an empty list gives
  // "String".
  return { wrapperName: 'Set', values, type: terminalSetType(values[0]) };
}

function terminalSetType(value: unknown): string {
  if (typeof value === 'number') return 'Number';
  return ArrayBuffer.isView(value) ? 'Binary' : 'String';
}
