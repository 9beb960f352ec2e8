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
const MAX_TEXT_LENGTH = 300;

/** What a cell shows of a text. */
export function lineOf(text: string): string {
  return text.slice(0, MAX_TEXT_LENGTH).replaceAll(/\r\n?|\n/g, ' ');
}

const NUMBER = 'text-type-number tabular-nums';
const NESTED = 'text-type-nested font-code text-bar';

/** How a value is shown in a cell, so that its type is seen at a glance. */
export function describeValue(value: LosslessValue | undefined): DescribedValue {
  if (value === undefined) return { text: '', className: '' };
  if (value === null) return { text: 'NULL', className: 'text-type-missing italic' };
  // An attribute that is not there shows nothing.
  if (value === '') return { text: '""', className: 'text-type-missing', title: 'Empty text' };
  if (typeof value === 'string') return { text: lineOf(value), className: '', title: hiddenPartOf(value) };
  if (typeof value === 'number') return { text: String(value), className: NUMBER };
  if (typeof value === 'boolean') return { text: String(value), className: 'text-type-boolean italic' };
  if (isNumberTag(value)) return { text: value.$number, className: NUMBER, title: 'Number (exact)' };
  const text = lineOf(displayValue(value));
  if (isBinaryTag(value)) return { text, className: 'text-soft font-code text-bar', title: 'Binary (base64)' };
  return { text, className: NESTED, title: isSetTag(value) ? setName(value) : undefined };
}

function hiddenPartOf(text: string): string | undefined {
  return text.endsWith(' ') ? 'Ends with a blank' : undefined;
}

function setName({ $set: [member] }: SetTag): string {
  if (typeof member === 'string') return 'SS';
  return isBinaryTag(member) ? 'BS' : 'NS';
}
