import { canonicalJson, displayValue, type LosslessValue, numberText } from '../../../../shared/values';

/** The order of two values that are there: numbers, then texts, then booleans, then everything else. */
export function compareCellValues(a: LosslessValue, b: LosslessValue): number {
  // Nearly all columns hold values of one simple type.
  if (typeof a === 'number' && typeof b === 'number') return a - b;
  if (typeof a === 'string' && typeof b === 'string') return compareTexts(a, b);
  const kind = kindOf(a);
  if (kind !== kindOf(b)) return kind - kindOf(b);
  switch (kind) {
    case NUMBER:
      return Number(numberText(a)) - Number(numberText(b)) || compareTexts(numberText(a)!, numberText(b)!);
    case BOOLEAN:
      return Number(a) - Number(b);
    default:
      return compareTexts(textOf(a), textOf(b));
  }
}

const NUMBER = 0;
const TEXT = 1;
const BOOLEAN = 2;
const OTHER = 3;

function kindOf(value: LosslessValue): number {
  if (typeof value === 'string') return TEXT;
  if (typeof value === 'boolean') return BOOLEAN;
  return numberText(value) === undefined ? OTHER : NUMBER;
}

function compareTexts(a: string, b: string): number {
  if (a === b) return 0;
  return a < b ? -1 : 1;
}

function textOf(value: LosslessValue): string {
  try {
    return canonicalJson(value);
  } catch {
    return displayValue(value);
  }
}
