import type { CodeData } from './CodeValue';

const LIST_INDEXES = /\[\d+\]/g;

/** Gives names and values the placeholders under which the expressions of one request speak of them. */
export class ExpressionPlaceholders {
  /** Attribute names by their placeholders. */
  readonly names = new Map<string, string>();
  readonly values = new Map<string, CodeData>();

  /** A new placeholder for the value. */
  value(prefix: string, name: string, value: CodeData): string {
    const placeholder = firstFree(`:${prefix}_${placeholderToken(name)}`, candidate => !this.values.has(candidate));
    this.values.set(placeholder, value);
    return placeholder;
  }

  /** The placeholder of one step of a path; list indexes stay behind it. */
  name(segment: string): string {
    const name = withoutIndexes(segment);
    const placeholder = firstFree(
      `#${placeholderToken(name)}`,
      candidate => (this.names.get(candidate) ?? name) === name,
    );
    this.names.set(placeholder, name);
    return placeholder + segment.slice(name.length);
  }

  path(text = ''): string {
    return text
      .split('.')
      .filter(segment => segment !== '')
      .map(segment => this.name(segment))
      .join('.');
  }
}

/** What the placeholders of values at the path are called. */
export function valueNameOf(path = ''): string {
  return withoutIndexes(path).replaceAll('.', '_');
}

export function placeholderToken(text = ''): string {
  return text.replace(/\W/g, '_') || 'attr';
}

function withoutIndexes(path: string): string {
  return path.replace(LIST_INDEXES, '');
}

function firstFree(name: string, isFree: (candidate: string) => boolean): string {
  let candidate = name;
  for (let count = 2; !isFree(candidate); count++) candidate = `${name}_${count}`;
  return candidate;
}
