import type { ImportColumnType } from '../../../shared/protocol/transfer';
import { isNumberTag } from '../../../shared/values';
import { inferImportColumnType } from './rows/inferImportColumnType';

type Kind = 'text' | 'number' | 'boolean' | 'array' | 'object';

/** What the values of one column are, all over the file. */
export class ColumnValues {
  /** Whether some are postcodes, phone numbers or the like, which would lose their first characters as numbers. */
  hasCodes = false;
  /** Of values that look alike, the first one tells the type of all. */
  readonly #kinds = new Map<Kind, { count: number; first: unknown }>();

  get isEmpty(): boolean {
    return this.#kinds.size === 0;
  }

  get hasNumbers(): boolean {
    return this.#kinds.has('number');
  }

  add(value: unknown): void {
    const kind = kindOf(value);
    const found = this.#kinds.get(kind);
    if (found) found.count += 1;
    else this.#kinds.set(kind, { count: 1, first: value });
    if (!this.hasCodes && typeof value === 'object') this.hasCodes = isCode(value);
  }

  /** The type of most values, so that one "n/a" does not make texts of all the numbers beside it. */
  inferType(mayHaveJson: boolean): ImportColumnType {
    // Nothing gets lost as a text: that wins when others are as many.
    let most = this.#kinds.get('text');
    for (const found of this.#kinds.values()) if (found.count > (most?.count ?? 0)) most = found;
    if (typeof most?.first === 'string' && !mayHaveJson) return 'string';
    return inferImportColumnType(most?.first) ?? 'string';
  }
}

function kindOf(value: unknown): Kind {
  if (typeof value === 'string') return kindOfText(value);
  if (typeof value === 'boolean') return 'boolean';
  if (typeof value === 'number' || isNumberTag(value)) return 'number';
  return Array.isArray(value) ? 'array' : 'object';
}

function kindOfText(text: string): Kind {
  const start = /^\s*(?:([{[])|(?:true|false)\s*$)/i.exec(text);
  if (!start) return 'text';
  return start[1] === undefined ? 'boolean' : start[1] === '[' ? 'array' : 'object';
}

function isCode(value: unknown): boolean {
  return isNumberTag(value) && /^(?:\+|-?0\d)/.test(value.$number);
}
