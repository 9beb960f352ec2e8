import { NUMBER_PATTERN } from '../../../../../shared/values';

export interface NumberCheck {
  /** Absent when there is an error. */
  value?: number;
  /** The value is not quite what was typed. */
  warning?: string;
  error?: string;
}

const MAX_DIGITS = 15;

/** What was typed for a number, as the double that it is stored as. */
export function checkNumberText(typed: unknown): NumberCheck {
  if (typeof typed === 'number') return Number.isFinite(typed) ? { value: typed } : { error: 'Not a finite number' };
  const text = String(typed ?? '').trim();
  if (text === '') return { error: 'Enter a number' };
  if (!NUMBER_PATTERN.test(text)) return { error: 'Not a valid number' };
  const value = Number(text);
  if (!Number.isFinite(value)) return { error: 'Number is out of range' };
  const loss = lossOf(text, value);
  return loss ? { value, warning: `${loss}; will be stored as ${value}` } : { value };
}

function lossOf(text: string, value: number): string | undefined {
  if (/^[+-]?\d+$/.test(text) && !Number.isSafeInteger(value)) return "Exceeds JavaScript's safe integer precision";
  if (/^[+-]?0\d/.test(text)) return 'Zeros in front are dropped';
  const digits = text.replace(/^[+-]/, '').replace(/e.*$/i, '').replace('.', '').replace(/^0+/, '');
  return digits.length > MAX_DIGITS ? 'More than 15 significant digits' : undefined;
}
