import type { ImportColumnType } from '../../../shared/protocol/transfer';
import { isNumberTag, NUMBER_PATTERN } from '../../../shared/values';
import { convertImportRow } from './rows/convertImportRow';
import { inferImportColumnType } from './rows/inferImportColumnType';

type Kind = 'text' | 'number' | 'boolean' | 'array' | 'object';

const AS_SET = { types: new Map([['value', 'set (array)' as const]]) };

/** What the values of one column are, all over the file. */
export class ColumnValues {
  /** Some are postcodes, phone numbers or the like, which would lose their first characters as numbers. */
  #hasCodes = false;
  #hasQuotedCodes = false;
  /** Such as "7E2", which would become 700. Where texts have quotes, those without are numbers. */
  #mayHaveCodes = false;
  /** Also in quotes. */
  #hasNumbers = false;
  #areSets = true;
  /** Of values that look alike, the first one tells the type of all. */
  readonly #kinds = new Map<Kind, { count: number; first: unknown }>();

  get isEmpty(): boolean {
    return this.#kinds.size === 0;
  }

  /** Whether all of them are lists that can be sets as well. Files of this program tell sets from lists themselves. */
  get areSets(): boolean {
    return this.#areSets && !this.isEmpty;
  }

  add(value: unknown): void {
    const kind = kindOf(value);
    const found = this.#kinds.get(kind);
    if (found) found.count += 1;
    else this.#kinds.set(kind, { count: 1, first: value });
    this.#areSets &&= kind === 'array' && isSet(value);
    if (kind === 'number') {
      this.#hasNumbers = true;
      const digits = isNumberTag(value) ? value.$number : '';
      this.#hasCodes ||= isCode(digits);
      this.#mayHaveCodes ||= /^\d+e\d+$/i.test(digits);
    } else if (kind === 'text' && NUMBER_PATTERN.test(value as string)) {
      this.#hasNumbers = true;
      this.#hasQuotedCodes ||= isCode(value as string);
    }
  }

  /**
   * The type that the digits leave no doubt about, or the table, whose values all have the stored type. Where the file
   * tells texts from other values itself, the table does not.
   */
  certainType(storedType: string | undefined, tellsTexts: boolean): ImportColumnType | undefined {
    if (this.#hasCodes) return 'string';
    if (/^[SNB]S$/.test(storedType ?? '')) return this.areSets ? 'set (array)' : undefined;
    if (tellsTexts) return undefined;
    if (storedType === 'S') return 'string';
    if (storedType === 'N' && this.#hasNumbers && !this.#hasQuotedCodes) return 'number';
    if (storedType === 'BOOL' && this.#kinds.has('boolean')) return 'boolean';
    return this.#mayHaveCodes ? 'string' : undefined;
  }

  /**
   * `looksLikeJson` is absent where the file does not tell. The type of most values, so that one "n/a" does not make
   * texts of all the numbers beside it.
   */
  inferType(looksLikeJson: boolean | undefined): ImportColumnType {
    // Nothing gets lost as a text: that wins when others are as many.
    let most = looksLikeJson ? undefined : this.#kinds.get('text');
    for (const [kind, found] of this.#kinds) {
      if (found.count > (most?.count ?? 0) && !(looksLikeJson && kind === 'text')) most = found;
    }
    if (typeof most?.first === 'string' && looksLikeJson === false) return 'string';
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

function isCode(digits: string): boolean {
  return /^(?:\+|-?0\d)/.test(digits);
}

function isSet(value: unknown): boolean {
  try {
    convertImportRow({ value }, AS_SET);
    return true;
  } catch {
    return false;
  }
}
