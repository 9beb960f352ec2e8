import type { AttributeDefinition } from '../../../../shared/protocol/tables';
import {
  type AttributeType,
  coerceNumber,
  displayValue,
  isTooLong,
  type LosslessValue,
  numberText,
  typedNumber,
} from '../../../../shared/values';

export type EditableType = 'String' | 'Number' | 'Null' | 'Boolean';

/** In the order offered. */
export const EDITABLE_TYPES: readonly EditableType[] = ['String', 'Number', 'Null', 'Boolean'];

/** The choice that leaves an item without the attribute. */
export const NO_VALUE = 'No value';

/**
 * What a cell is edited as; nothing when that takes the item editor. A key always has the type that its table gives it.
 */
export function editableTypeOf(
  value: LosslessValue | undefined,
  keyDefinition?: Pick<AttributeDefinition, 'AttributeType'>,
): EditableType | undefined {
  if (keyDefinition) return ({ S: 'String', N: 'Number', B: undefined } as const)[keyDefinition.AttributeType];
  if (value === undefined || value === null) return 'Null';
  if (typeof value === 'string') return 'String';
  if (typeof value === 'boolean') return 'Boolean';
  return numberText(value) === undefined ? undefined : 'Number';
}

/** What the fields hold while a value is edited. */
export interface CellDraft {
  type: EditableType;
  /** "true" or "false" for a boolean. */
  text: string;
  /** The item has no such attribute. */
  isAbsent?: boolean;
  /** What all other items have there. */
  commonType?: AttributeType | undefined;
  /** What the field held before somebody typed into an empty one, and holds again when they take that back. */
  emptied?: CellDraft;
  /** The text as it was typed, of which the type now chosen may hold less. */
  typed?: string | undefined;
}

export function draftOf(type: EditableType, value: LosslessValue | undefined): CellDraft {
  if (value === undefined) return { type, text: '', isAbsent: true };
  if (type === 'Boolean') return { type, text: String(value === true) };
  return { type, text: value === null ? '' : (numberText(value) ?? displayValue(value)) };
}

/**
 * For a text that stands where all others may be numbers: one that is none may be a slip, and is followed by a number.
 * Digits are meant as they are.
 */
export function draftOfText(text: string, emptied: CellDraft): CellDraft {
  const isMeant = coerceNumber(text.trim()) !== undefined || /^(?:true|false)$/i.test(text.trim());
  return isMeant ? draftOf('String', text) : { ...draftOf('String', text), emptied };
}

/** What is typed into an empty field is a text, or a number or a boolean where all others are. */
export function changeText(draft: CellDraft, text: string): CellDraft {
  const emptied = draft.type === 'Null' ? draft : draft.emptied;
  if (!emptied) return { ...draft, text, typed: undefined };
  if (text === '') return emptied;
  return { type: typeAmong(emptied.commonType, text.trim()), text, emptied };
}

/** Whether a number has other signs than "." in it, and is to be refused like any that is none. */
export function isMisspeltNumber(text: string): boolean {
  return /^[+-]?\d[\d.,' ]*$/.test(text) && coerceNumber(text) === undefined;
}

function typeAmong(commonType: AttributeType | undefined, text: string): EditableType {
  if (commonType === 'N' && (coerceNumber(text) !== undefined || isMisspeltNumber(text))) return 'Number';
  return commonType === 'BOOL' && (begins('true', text) || begins('false', text)) ? 'Boolean' : 'String';
}

/** An initial is enough, as in a list. */
function begins(word: string, text: string): boolean {
  const typed = text.trim().toLowerCase();
  return typed !== '' && word.startsWith(typed);
}

/** Keeps of the entered value what the other type can hold, and all of it for the way back. */
export function changeType(
  { text, typed = text, commonType }: CellDraft,
  type: EditableType | typeof NO_VALUE,
): CellDraft {
  if (type === NO_VALUE) return { ...draftOf('Null', undefined), typed, commonType };
  return { type, text: textAs(type, typed), typed, commonType };
}

function textAs(type: EditableType, typed: string): string {
  const number = numberText(coerceNumber(typed.trim()));
  switch (type) {
    case 'String':
      return typed;
    case 'Number':
      return number ?? '';
    case 'Boolean':
      return String(begins('true', typed) || Number(number ?? 0) !== 0);
    case 'Null':
      return '';
  }
}

/**
 * The entered value; none for an attribute that is to stay or to become absent. Fails with a sentence for the user;
 * `keyName` is given for a key attribute, which needs a value.
 */
export function valueOfDraft(draft: CellDraft, keyName?: string): LosslessValue | undefined {
  const value = readDraft(draft);
  if (keyName !== undefined && (value === '' || value === null)) {
    throw new Error(`"${keyName}" is a key attribute and cannot be empty.`);
  }
  return value;
}

function readDraft({ type, text, isAbsent }: CellDraft): LosslessValue | undefined {
  if (type === 'Null') return isAbsent ? undefined : null;
  if (type === 'Boolean') return begins('true', text);
  if (type === 'String') return text;
  if (text.trim() === '') throw new Error('Enter a number before saving; an empty value is not 0.');
  const number = typedNumber(text);
  if (number === undefined) throw new Error(`"${text}" is not a valid DynamoDB number.`);
  if (isTooLong(number)) throw new Error(`DynamoDB takes numbers with at most 38 digits, and ${text.trim()} has more.`);
  return number;
}
