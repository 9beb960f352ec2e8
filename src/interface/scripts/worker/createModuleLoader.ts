import type { ModuleReply, ModuleStep, ModuleValue } from '../../../shared/protocol/modules';
import { decodeTransportFrame, encodeTransportFrame } from '../../../shared/protocol/transport';

/**
 * Loads modules of the main process. What isn't data stays there, and the script gets a stand-in that it uses like the
 * real thing: each step waits for its answer, as code with `require` expects.
 */
export function createModuleLoader(address: string): (name: string) => unknown {
  const references = new WeakMap<object, number>();
  const released: number[] = [];
  const registry = new FinalizationRegistry<number>(reference => released.push(reference));

  function take(step: ModuleStep): unknown {
    const request = new XMLHttpRequest();
    // The false makes the request synchronous: the script stands still until the reply is there.
    request.open('POST', address, false);
    request.send(write(step));
    return read(request.status, request.responseText);
  }

  async function waitFor(target: number): Promise<unknown> {
    const response = await fetch(address, { method: 'POST', body: write({ action: 'await', target }) });
    return read(response.status, await response.text());
  }

  function write(step: ModuleStep): string {
    // splice(0) hands over the collected references and empties the list, so each is reported
    // once, with whichever step comes next.
    return encodeTransportFrame({ ...step, released: released.splice(0) }, { unlimited: true });
  }

  function read(status: number, text: string): unknown {
    if (status !== 200) throw new Error('This window cannot load modules.');
    const reply = decodeTransportFrame(text, { unlimited: true }) as ModuleReply;
    if ('error' in reply) throw Object.assign(new Error(reply.error.message), reply.error);
    if ('data' in reply.value) return reply.value.data;
    const { reference, kind } = reply.value;
    return kind === 'promise' ? waitFor(reference) : standFor(reference, kind);
  }

  function standFor(reference: number, kind: 'object' | 'function'): object {
    // The target must itself be a function for the call and construct traps to work; an arrow
    // function would not allow `new`.
    const stand = new Proxy(kind === 'function' ? function callable() {} : {}, {
      // Symbols are answered here, so the language's own lookups, such as Symbol.toPrimitive, cost
      // no request.
      get: (_target, name) => (typeof name === 'symbol' ? undefined : take({ action: 'get', target: reference, name })),
      set: (_target, name, value) =>
        take({ action: 'set', target: reference, name: String(name), value: give(value) }) === true,
      apply: (_target, self, values) =>
        take({ action: 'call', target: reference, self: give(self), values: values.map(give) }),
      construct: (_target, values) =>
        take({ action: 'construct', target: reference, values: values.map(give) }) as object,
    });
    references.set(stand, reference);
    registry.register(stand, reference);
    return stand;
  }

  function give(value: unknown): ModuleValue {
    const reference = value instanceof Object ? references.get(value) : undefined;
    if (reference !== undefined) return { reference, kind: 'object' };
    if (typeof value !== 'function') return { data: value };
    throw new Error('A module cannot call functions of a script. Use what gives a promise instead.');
  }

  return name => take({ action: 'load', name });
}
