/*
 * Turns the update rows and conditions that the user typed into the members of one DynamoDB
 * request. Rows and conditions are handled one by one and share a placeholder allocator, so that
 * the same name or value token is not given twice with different meanings. An error in one row
 * becomes a sentence in `problems` and the next row is still tried. The request therefore comes
 * back even when it is incomplete, and a caller has to look at `problems` before sending it. Paths
 * claimed so far are remembered, because DynamoDB refuses an update in which two paths overlap.
 */
import type { BulkUpdateStart } from '../../../shared/protocol/tableTools';
import { parseDocumentPath } from '../../../shared/text/documentPath';
import type { LosslessValue } from '../../../shared/values';
import { PlaceholderAllocator } from '../../utils/PlaceholderAllocator';
import { parseTypedValue } from '../updates/parseTypedValue';
import {
  ACTION_VALUE_TYPES,
  type UpdateActionName,
  type UpdateClause,
  type UpdateCondition,
  VALUELESS_CONDITION_OPERATORS,
} from '../updates/updateClauses';
import { type UpdateValueType, VALUE_TYPE_LABELS } from '../updates/valueTypes';

/** The parts of the request that the user composes. */
export type BulkExpression = Pick<
  BulkUpdateStart,
  'UpdateExpression' | 'ConditionExpression' | 'ExpressionAttributeNames' | 'ExpressionAttributeValues'
>;

export interface BuiltExpression {
  /** Its `UpdateExpression` may be empty. */
  request: BulkExpression;
  /** What has to be mended first, as sentences for the user. */
  problems: string[];
  /** Those of them that only say what the user has yet to type. */
  unfinished?: string[];
}

/**
 * Thrown where nothing has been typed yet, so that `attempt` can tell an empty field from a wrong
 * entry.
 */
class MissingInput extends Error {}

/**
 * The sections are written in this order whatever the order of the rows: a REMOVE row above a SET
 * row still comes after it.
 */
const EXPRESSION_ORDER: readonly UpdateActionName[] = ['SET', 'REMOVE', 'ADD', 'DELETE'];
/**
 * REMOVE has no prefix, because `buildClause` returns before it would need a value.
 */
const VALUE_PREFIXES = { SET: 'set', ADD: 'add', DELETE: 'del' };
const FUNCTION_OPERATORS = ['begins_with', 'contains'];

export function buildBulkUpdateExpression(
  clauses: readonly UpdateClause[],
  conditions: readonly UpdateCondition[],
  keyNames: readonly string[] = [],
): BuiltExpression {
  const placeholders = new PlaceholderAllocator();
  const problems: string[] = [];
  const unfinished: string[] = [];
  const usedPaths = new Set<string>();
  const parts: Record<UpdateActionName, string[]> = { SET: [], REMOVE: [], ADD: [], DELETE: [] };
  // Keeps a failure within its row, and lists it under `unfinished` as well when the input is only
  // missing.
  const attempt = (label: string, build: () => void) => {
    try {
      build();
    } catch (error) {
      const problem = `${label}: ${(error as Error).message}`;
      problems.push(problem);
      if (error instanceof MissingInput) unfinished.push(problem);
    }
  };

  for (const [index, clause] of clauses.entries()) {
    attempt(`Row ${index + 1}`, () => {
      const path = requirePath(clause.path);
      if (keyNames.includes(path)) {
        throw new Error(`"${path}" belongs to the key, which only the rows and the item editor can change.`);
      }
      // Equal paths need this check of their own, as `isInside` finds only paths that go deeper.
      if (usedPaths.has(path)) {
        throw new Error(`"${path}" is already used by another row (DynamoDB rejects overlapping paths).`);
      }
      // Asked both ways, since the outer path may stand in the earlier row or in the later one.
      const overlapping = [...usedPaths].find(used => isInside(path, used) || isInside(used, path));
      if (overlapping !== undefined) {
        throw new Error(`"${path}" overlaps "${overlapping}" of another row, which DynamoDB rejects.`);
      }
      // Claimed before the value is read, so a second row for the path is reported even if this
      // one fails on its value.
      usedPaths.add(path);
      parts[clause.action].push(buildClause(clause, path, placeholders));
    });
  }
  const requirements: string[] = [];
  for (const [index, condition] of conditions.entries()) {
    attempt(`Condition ${index + 1}`, () => requirements.push(buildCondition(condition, index, placeholders)));
  }
  if (clauses.length === 0) problems.push('Add at least one update row.');

  const { names, values } = placeholders;
  // Empty maps are left out, because DynamoDB refuses a request that has them.
  const request = {
    UpdateExpression: EXPRESSION_ORDER.filter(action => parts[action].length > 0)
      .map(action => `${action} ${parts[action].join(', ')}`)
      .join(' '),
    ...(requirements.length > 0 && { ConditionExpression: requirements.join(' AND ') }),
    ...(Object.keys(names).length > 0 && { ExpressionAttributeNames: names }),
    ...(Object.keys(values).length > 0 && { ExpressionAttributeValues: values }),
  };
  return { request, problems, ...(unfinished.length > 0 && { unfinished }) };
}

/**
 * The "." or "[" must follow, or "ab" would count as being inside "a".
 */
function isInside(path: string, container: string): boolean {
  return path.startsWith(`${container}.`) || path.startsWith(`${container}[`);
}

function requirePath(text: string): string {
  const path = text.trim();
  if (path === '') throw new MissingInput('the attribute path is empty.');
  return path;
}

function readValue(type: UpdateValueType, text: string): LosslessValue {
  try {
    return parseTypedValue(type, text);
  } catch (error) {
    // An error for an empty text means that the value is still to be typed; a blank of spaces
    // counts as a mistake.
    throw text === '' ? new MissingInput((error as Error).message) : error;
  }
}

function buildClause(
  { action, valueType, value }: UpdateClause,
  path: string,
  placeholders: PlaceholderAllocator,
): string {
  const attribute = placeholders.path(path);
  if (action === 'REMOVE') return attribute;
  // Checked before the value is read, so that the message is about the type and not about the
  // text.
  if (!ACTION_VALUE_TYPES[action].includes(valueType)) {
    throw new Error(`${action} does not accept a ${VALUE_TYPE_LABELS[valueType]} value.`);
  }
  const parsed = readValue(valueType, value);
  // List positions are numbers and drop out: "profile.tags[0]" gives "profile_tags", and so
  // ":set_profile_tags".
  const names = parseDocumentPath(path).filter(step => typeof step === 'string');
  const placeholder = placeholders.value(VALUE_PREFIXES[action], names.join('_'), parsed);
  return action === 'SET' ? `${attribute} = ${placeholder}` : `${attribute} ${placeholder}`;
}

function buildCondition(
  { path, operator, valueType, value }: UpdateCondition,
  index: number,
  placeholders: PlaceholderAllocator,
): string {
  const attribute = placeholders.path(requirePath(path));
  if (VALUELESS_CONDITION_OPERATORS.includes(operator)) return `${operator}(${attribute})`;
  // The position among all conditions makes the name, so a condition without a value leaves a gap:
  // the second one has ":cond_c1" even if the first has none.
  const placeholder = placeholders.value('cond', `c${index}`, readValue(valueType, value));
  const isFunction = FUNCTION_OPERATORS.includes(operator);
  return isFunction ? `${operator}(${attribute}, ${placeholder})` : `${attribute} ${operator} ${placeholder}`;
}

/** The request as JSON to read. */
export function bulkRequestPreview(request: BulkExpression): string {
  // `JSON.stringify` drops members that are undefined, and this order of the members is the order
  // in the text.
  const { UpdateExpression, ConditionExpression, ExpressionAttributeNames, ExpressionAttributeValues } = request;
  const members = { UpdateExpression, ConditionExpression, ExpressionAttributeNames, ExpressionAttributeValues };
  return JSON.stringify(members, null, 2);
}
