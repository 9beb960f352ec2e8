/*
 * How a script uses modules of the main process, one step at a time.
 */

/** Data travels as a copy. Everything else stays where it is and goes by its number. */
export type ModuleValue = { data: unknown } | { reference: number; kind: 'object' | 'function' | 'promise' };

export type ModuleStep =
  | { action: 'load'; name: string }
  | { action: 'get'; target: number; name: string }
  | { action: 'set'; target: number; name: string; value: ModuleValue }
  | { action: 'call'; target: number; self: ModuleValue; values: ModuleValue[] }
  | { action: 'construct'; target: number; values: ModuleValue[] }
  /** Waits for a promise. */
  | { action: 'await'; target: number };

/** With the numbers that the script needs no longer. */
export type ModuleRequest = ModuleStep & { released: number[] };

export type ModuleReply = { value: ModuleValue } | { error: { name: string; message: string } };
