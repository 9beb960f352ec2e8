import { isTooLong, type LosslessValue, typedNumber } from '../../../../../shared/values';

export interface NumberCheck {
  /** With every digit; absent when there is an error. */
  value?: LosslessValue;
  error?: string;
}

/** What was typed for a number. */
export function checkNumberText(text: string): NumberCheck {
  if (text.trim() === '') return { error: 'Enter a number' };
  const value = typedNumber(text);
  if (value === undefined) return { error: 'Not a valid number' };
  if (isTooLong(value)) return { error: 'More than 38 digits' };
  return Number.isFinite(Number(text)) ? { value } : { error: 'Number is out of range' };
}
