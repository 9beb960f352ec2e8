import { parseDocumentPath } from '../../../shared/text/documentPath';
import { type AttributeType, attributeTypeOf, coerceNumber } from '../../../shared/values';
import { isMisspeltNumber } from '../grid/cells/cellEdit';
import { TYPE_PLURALS, type TypeAtPath } from '../paths/heldTypes';
import { parseTypedValue } from '../updates/parseTypedValue';
import type { UpdateClause, UpdateCondition } from '../updates/updateClauses';
import type { UpdateValueType } from '../updates/valueTypes';

export interface TypeAdvice {
  text: string;
  /** What the value would be entered as to be like the others, if it can be. */
  valueType?: UpdateValueType;
  /** Says what taking this type does. */
  label?: string;
}

/** Says that a typed value is of another type than everything that the attribute holds, when it could be of the same. */
export function adviseType(row: UpdateClause | UpdateCondition, typeAt: TypeAtPath): TypeAdvice | undefined {
  const [participle, verb] = verbsOf(row) ?? [];
  const path = row.path.trim();
  const held = participle && heldTypeAt(path, typeAt);
  const isNew = participle !== undefined && held === undefined && 'action' in row && /^[\w-]+$/.test(path);
  if (isNew && row.valueType === 'string' && coerceNumber(row.value) !== undefined) {
    return { text: `"${row.value}" is set as a text.`, valueType: 'number', label: 'Set as a number' };
  }
  const valueType = held && VALUE_TYPES[held];
  if (held === 'N' && row.valueType === 'string' && isMisspeltNumber(row.value.trim())) {
    return { text: `"${path}" holds numbers, and "${row.value.trim()}" is none: it is ${participle} a text.` };
  }
  if (!valueType || typeAs(valueType, row.value) !== held) return undefined;

  const typed = typeAs(row.valueType, row.value);
  if (!typed || typed === 'NULL' || typed === held) return undefined;
  const [typedValues, heldValues] = [TYPE_PLURALS[typed], TYPE_PLURALS[held]];
  return {
    text: `"${path}" holds ${heldValues}, but is ${participle} ${typedValues}.`,
    valueType,
    label: `${verb} ${heldValues}`,
  };
}

/** Nothing for what DynamoDB itself refuses for other types, and for operators that look inside values. */
function verbsOf(row: UpdateClause | UpdateCondition): [participle: string, verb: string] | undefined {
  if ('action' in row) return row.action === 'SET' ? ['set to', 'Set to'] : undefined;
  return /^[<=>]/.test(row.operator) ? ['compared with', 'Compare with'] : undefined;
}

const VALUE_TYPES: Partial<Record<AttributeType, UpdateValueType>> = {
  S: 'string',
  N: 'number',
  B: 'binary',
  BOOL: 'boolean',
  L: 'json',
  M: 'json',
  SS: 'string-set',
  NS: 'number-set',
};

function heldTypeAt(path: string, typeAt: TypeAtPath): AttributeType | undefined {
  try {
    return typeAt(parseDocumentPath(path));
  } catch {
    // The path is still being typed.
    return undefined;
  }
}

/** What a text is stored as when it is entered as a value of the type; nothing when it is none. */
function typeAs(valueType: UpdateValueType, text: string): AttributeType | undefined {
  try {
    return attributeTypeOf(parseTypedValue(valueType, text));
  } catch {
    return undefined;
  }
}
