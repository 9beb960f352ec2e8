import {
  displayValue,
  isBinaryTag,
  isNumberTag,
  isSetTag,
  type LosslessValue,
  type SetTag,
} from '../../../../shared/values';

export interface DescribedValue {
  text: string;
  className: string;
  /** Says what the text alone does not. */
  title?: string | undefined;
}

/** A cell shows no more of a text than this; the rest would only slow the grid down. */
export const MAX_TEXT_LENGTH = 300;

const NUMBER = 'text-type-number tabular-nums';
const NESTED = 'text-type-nested font-code text-bar';

/** How a value is shown in a cell, so that its type is seen at a glance. */
export function describeValue(value: LosslessValue | undefined): DescribedValue {
  if (value === undefined) return { text: '', className: '' };
  if (value === null) return { text: 'NULL', className: 'text-type-missing italic' };
  if (typeof value === 'string') return { text: value.slice(0, MAX_TEXT_LENGTH), className: '' };
  if (typeof value === 'number') return { text: String(value), className: NUMBER };
  if (typeof value === 'boolean') return { text: String(value), className: 'text-type-boolean italic' };
  if (isNumberTag(value)) return { text: value.$number, className: NUMBER, title: 'Number (exact)' };
  const text = displayValue(value).slice(0, MAX_TEXT_LENGTH);
  if (isBinaryTag(value)) return { text, className: 'text-soft font-code text-bar', title: 'Binary (base64)' };
  return { text, className: NESTED, title: isSetTag(value) ? setName(value) : undefined };
}

function setName({ $set: [member] }: SetTag): string {
  if (typeof member === 'string') return 'SS';
  return isBinaryTag(member) ? 'BS' : 'NS';
}
