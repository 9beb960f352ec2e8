import { isJson } from '../../../../shared/text/isJson';
import { type PartiqlQuote, walkPartiql } from '../../../../shared/text/partiql';
import { isPartiqlValue } from './isPartiqlValue';

const PARAMETER = /\{\{\s*([A-Za-z_][\w.-]*)\s*\}\}/g;

export interface ParameterValues {
  [name: string]: string;
}

/** The names between double braces, each once, in the order of their first appearance. */
export function listTemplateParameters(text: string | undefined): string[] {
  return [...new Set([...(text ?? '').matchAll(PARAMETER)].map(([, name = '']) => name))];
}

export function hasTemplateParameters(text: string | undefined): boolean {
  return listTemplateParameters(text).length > 0;
}

/*
 * A parameter without a value stays as it is. In JSON and PartiQL every value stays one value:
 * whatever it holds, it cannot end the string that it stands in or add anything to the request.
 */

export function substituteInText(text: string, values: ParameterValues): string {
  return substitute(text, values, value => value);
}

/** A list is text with commas between its members, or JSON. */
export function substituteInList(text: string, values: ParameterValues): string {
  return isJson(text) ? substituteInJson(text, values) : substituteInText(text, values);
}

/** Outside strings a value that is no JSON becomes a string. */
export function substituteInJson(text: string, values: ParameterValues): string {
  const quoted = quotedPositions(text);
  return substitute(text, values, (value, position) => {
    const asString = JSON.stringify(value);
    if (quoted.has(position)) return asString.slice(1, -1);
    return isJson(value) ? value : asString;
  });
}

/** Outside strings and quoted names a value that is no literal becomes a string. Comments stay as they are. */
export function substituteInPartiql(text: string, values: ParameterValues): string {
  const quotes = new Map<number, PartiqlQuote>();
  walkPartiql(text, (_, position, quote) => quotes.set(position, quote));
  return substitute(text, values, (value, position) => {
    const quote = quotes.get(position);
    if (quote === undefined) return undefined;
    if (quote !== '') return value.replaceAll(quote, quote + quote);
    if (!isPartiqlValue(value)) return `'${value.replaceAll("'", "''")}'`;
    // Two minus signs would begin a comment.
    return value.startsWith('-') && text[position - 1] === '-' ? ` ${value}` : value;
  });
}

function substitute(
  text: string,
  values: ParameterValues,
  write: (value: string, position: number) => string | undefined,
): string {
  return text.replace(PARAMETER, (parameter, name: string, position: number) => {
    const value = Object.hasOwn(values, name) ? values[name] : undefined;
    return (value === undefined ? undefined : write(value, position)) ?? parameter;
  });
}

function quotedPositions(json: string): Set<number> {
  const positions = new Set<number>();
  let isQuoted = false;
  for (let position = 0; position < json.length; position++) {
    if (json[position] === '"') isQuoted = !isQuoted;
    if (!isQuoted) continue;
    positions.add(position);
    if (json[position] === '\\') position++;
  }
  return positions;
}
