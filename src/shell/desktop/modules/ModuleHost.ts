import type { ModuleReply, ModuleRequest, ModuleStep, ModuleValue } from '../../../shared/protocol/modules';
import { decodeTransportFrame, encodeTransportFrame } from '../../../shared/protocol/transport';
import { isPlain } from '../../../shared/values/tags';

type AnyFunction = (...values: unknown[]) => unknown;

/** Lets one page use modules of this process as if they were its own. The page may then do all that the program may. */
export class ModuleHost {
  readonly #kept = new Map<number, object>();
  #lastReference = 0;

  constructor(private readonly load: (name: string) => unknown) {}

  /** Answers a frame of the page with another one. */
  async answer(frame: string): Promise<string> {
    const reply = await this.#reply(decodeTransportFrame(frame, { unlimited: true }) as ModuleRequest);
    return encodeTransportFrame(reply, { unlimited: true });
  }

  async #reply({ released, ...step }: ModuleRequest): Promise<ModuleReply> {
    for (const reference of released) this.#kept.delete(reference);
    try {
      // In a record, so that only the page waits for a promise.
      const { result } = step.action === 'await' ? { result: await this.#kept.get(step.target) } : this.#take(step);
      return { value: this.#give(result) };
    } catch (error) {
      return { error: error instanceof Error ? error : new Error(String(error)) };
    }
  }

  #take(step: Exclude<ModuleStep, { action: 'await' }>): { result: unknown } {
    if (step.action === 'load') return { result: this.load(step.name) };
    const target = this.#kept.get(step.target);
    if (!target) throw new Error('This part of a module is gone. Load the module again.');
    switch (step.action) {
      case 'get':
        return { result: Reflect.get(target, step.name) };
      case 'set':
        return { result: Reflect.set(target, step.name, this.#receive(step.value)) };
      case 'call':
        return {
          result: Reflect.apply(target as AnyFunction, this.#receive(step.self), this.#receiveAll(step.values)),
        };
      case 'construct':
        return { result: Reflect.construct(target as AnyFunction, this.#receiveAll(step.values)) };
    }
  }

  #receiveAll(values: ModuleValue[]): unknown[] {
    return values.map(value => this.#receive(value));
  }

  #receive(value: ModuleValue): unknown {
    return 'data' in value ? value.data : this.#kept.get(value.reference);
  }

  #give(value: unknown): ModuleValue {
    if (isData(value)) return { data: value };
    this.#lastReference += 1;
    this.#kept.set(this.#lastReference, value as object);
    return { reference: this.#lastReference, kind: kindOf(value) };
  }
}

function kindOf(value: unknown): 'object' | 'function' | 'promise' {
  if (value instanceof Promise) return 'promise';
  return typeof value === 'function' ? 'function' : 'object';
}

/** Whether a copy is as good as the value itself: it has no methods, neither own nor of a class. */
function isData(value: unknown, depth = 0): boolean {
  if (typeof value === 'function' || typeof value === 'symbol') return false;
  if (typeof value !== 'object' || value === null || value instanceof Date) return true;
  // A value that holds itself never ends.
  if (depth > 50 || !(Array.isArray(value) || isPlain(value))) return false;
  return Object.values(value).every(member => isData(member, depth + 1));
}
