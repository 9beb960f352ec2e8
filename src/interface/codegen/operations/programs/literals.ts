/*
 * Writes the data of a request as source text, once for JavaScript and once for Python. Both
 * functions descend through lists and records in the same way, handing a deeper indent to each
 * level, and insert the ready text of a CodeValue unchanged.
 */
import { memberName } from '../../literals/documentClientLiteral';
import { quoteForTarget } from '../../literals/escapeForTarget';
import { type CodeData, type CodeRecord, CodeValue, pythonNumberText } from '../request/CodeValue';

/** The value in JavaScript, a member a line. `nameOf` writes what stands before a colon. */
export function javaScriptLiteral(value: CodeData, indent = '', nameOf = memberName): string {
  // Has to come before the object branch, which would write the two fields of a CodeValue as a
  // record.
  if (value instanceof CodeValue) return value.javaScript;
  if (value === null || value === undefined) return 'null';
  if (typeof value === 'string') return quoteForTarget('js', value);
  if (typeof value !== 'object') return String(value);
  const inner = `${indent}  `;
  const write = (member: CodeData) => javaScriptLiteral(member, inner, nameOf);
  const [open, close, members] = isList(value)
    ? ['[', ']', value.map(write)]
    : ['{', '}', Object.entries(value).map(([name, member]) => `${nameOf(name)}: ${write(member)}`)];
  // Keeps an empty list or record on one line, as [] or {}.
  if (members.length === 0) return open + close;
  return `${open}\n${members.map(member => inner + member).join(',\n')}\n${indent}${close}`;
}

/** The value in Python, a member a line. */
export function pythonLiteral(value: CodeData, indent = ''): string {
  if (value instanceof CodeValue) return value.python;
  if (value === null || value === undefined) return 'None';
  if (typeof value === 'string') return quoteForTarget('python', value);
  if (typeof value === 'boolean') return value ? 'True' : 'False';
  // The DynamoDB resource of boto3 refuses floats, so 0.5 becomes Decimal("0.5"), while 3 stays 3.
  if (typeof value === 'number') return pythonNumberText(String(value));
  const inner = `${indent}    `;
  const write = (member: CodeData) => pythonLiteral(member, inner);
  const [open, close, members] = isList(value)
    ? ['[', ']', value.map(write)]
    : ['{', '}', Object.entries(value).map(([name, member]) => `${quoteForTarget('python', name)}: ${write(member)}`)];
  if (members.length === 0) return open + close;
  return `${open}\n${members.map(member => `${inner}${member},\n`).join('')}${indent}${close}`;
}

/**
 * Array.isArray alone does not narrow a readonly array out of the union, hence the explicit type
 * guard.
 */
function isList(value: readonly CodeData[] | CodeRecord): value is readonly CodeData[] {
  return Array.isArray(value);
}
