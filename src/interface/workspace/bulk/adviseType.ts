import { parseDocumentPath } from '../../../shared/text/documentPath';
import { type AttributeType, attributeTypeOf } from '../../../shared/values';
import type { ItemList } from '../../state/tabs';
import { commonTypeOf, TYPE_PLURALS } from '../paths/heldTypes';
import { parseTypedValue } from '../updates/parseTypedValue';
import type { UpdateClause, UpdateCondition } from '../updates/updateClauses';
import type { UpdateValueType } from '../updates/valueTypes';

export interface TypeAdvice {
  text: string;
  /** What the value would be entered as to be like the others. */
  valueType: UpdateValueType;
  /** Says what taking this type does. */
  label: string;
}

/** Says that a typed value is of another type than everything that the attribute holds, when it could be of the same. */
export function adviseType(row: UpdateClause | UpdateCondition, loadedRows: ItemList): TypeAdvice | undefined {
  const [participle, verb] = verbsOf(row) ?? [];
  const path = row.path.trim();
  const held = participle && heldTypeAt(path, loadedRows);
  const valueType = held && VALUE_TYPES[held];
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

function heldTypeAt(path: string, rows: ItemList): AttributeType | undefined {
  try {
    return commonTypeOf(rows, parseDocumentPath(path));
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
