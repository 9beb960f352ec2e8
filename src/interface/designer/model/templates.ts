import { isRecord } from '../../../shared/values/isRecord';
import { valueText } from './cellText';
import { cellOf, cellsOf } from './rows';
import type { DesignerAttributeValue, DesignerRow } from './types';

export interface RenderedTemplate {
  /** Whether every placeholder found a value. */
  readonly isCorrect: boolean;
  /** A placeholder without a value stands in it as it was written. */
  readonly renderedValue: string;
  /** What the placeholders name, such as `id` or `address.city`. */
  readonly formattedParts: readonly string[];
}

export interface Placeholder {
  readonly attribute: string;
  /** Map keys and list positions inside the attribute. */
  readonly path: readonly string[];
}

const PLACEHOLDER = /^\$\{(([A-Za-z_][A-Za-z0-9_-]*)((?:\.[A-Za-z0-9_-]+|\[\d+\])*))\}$/;

/** One part of a template between "#"; nothing for literal text. */
export function parsePlaceholder(part: string): Placeholder | undefined {
  const [, , attribute, path = ''] = PLACEHOLDER.exec(part) ?? [];
  return attribute === undefined ? undefined : { attribute, path: path.match(/[A-Za-z0-9_-]+/g) ?? [] };
}

/** The placeholders of a text as they are written, such as `${id}`. */
export function templateParts(text: string | undefined): string[] {
  return (text ?? '').split('#').filter(part => PLACEHOLDER.test(part));
}

export function isKeyTemplate(text: unknown): text is string {
  return typeof text === 'string' && templateParts(text).length > 0;
}

export function renderKeyTemplate(template: string | undefined, row: DesignerRow | undefined): RenderedTemplate {
  return render(template, row, () => true);
}

function render(
  template: string | undefined,
  row: DesignerRow | undefined,
  isReadable: (attribute: string) => boolean,
): RenderedTemplate {
  let isCorrect = true;
  const parts = (template ?? '').split('#').map(part => {
    const placeholder = parsePlaceholder(part);
    if (!placeholder) return part;
    const value = isRecord(row) && isReadable(placeholder.attribute) ? findValue(placeholder, row) : undefined;
    if (value === undefined) isCorrect = false;
    return value === undefined ? part : valueText(value);
  });
  return {
    isCorrect,
    renderedValue: parts.join('#'),
    formattedParts: templateParts(template).map(part => part.slice(2, -1)),
  };
}

function findValue({ attribute, path }: Placeholder, row: DesignerRow): unknown {
  return path.reduce<unknown>(memberOf, cellOf(row, attribute)?.value);
}

function memberOf(value: unknown, name: string): unknown {
  return typeof value === 'object' && value !== null && Object.hasOwn(value, name)
    ? (value as Record<string, unknown>)[name]
    : undefined;
}

/** Rows that the last rendering left as they were: doing it again would change nothing. */
const settledRows = new WeakSet<DesignerRow>();

/**
 * Gives every cell with a template its text. Rows that need nothing stay the same objects.
 * A template sees the others of its row as they were: one that names another follows it at the next rendering.
 */
export function renderTemplatesInRows(rows: readonly DesignerRow[] | undefined): readonly DesignerRow[] {
  if (!rows) return [];
  const rendered = rows.map(row => (settledRows.has(row) ? row : renderRow(row)));
  return rendered.every((row, index) => row === rows[index]) ? rows : rendered;
}

function renderRow(row: DesignerRow): DesignerRow {
  const changed = cellsOf(row).flatMap(([name, cell]) => {
    if (!cell.template) return [];
    const renderedValue = renderCell(row, name, cell.template);
    return renderedValue === cell.value ? [] : [[name, { ...cell, value: renderedValue }] as const];
  });
  if (changed.length > 0) return { ...row, ...Object.fromEntries<DesignerAttributeValue>(changed) };
  settledRows.add(row);
  return row;
}

/** The text that a template gives an attribute of the row. */
export function renderCell(row: DesignerRow, attribute: string, template: string): string {
  // A template that leads back to itself would grow at every rendering.
  return render(template, row, other => !leadsTo(attribute, other, row)).renderedValue;
}

/** Whether the template of an attribute needs the other one, directly or through further templates. */
function leadsTo(wanted: string, attribute: string, row: DesignerRow, seen = new Set<string>()): boolean {
  if (attribute === wanted) return true;
  if (seen.has(attribute)) return false;
  seen.add(attribute);
  return templateParts(cellOf(row, attribute)?.template).some(part =>
    leadsTo(wanted, parsePlaceholder(part)!.attribute, row, seen),
  );
}
