import { type Item, type LosslessValue, onlyMemberOf } from '../../../shared/values';
import { isPlainText } from '../json/isPlainText';
import { keepMapsInValue } from './keepMaps';
import { Sign, type TextBytes } from './TextBytes';

const QUOTES = /"/g;

/**
 * Adds a value as JSON text for a place between quotes: all of its own are doubled. To double them in a ready JSON text
 * would take several times as long. Maps are kept as `keepMaps` does it.
 */
export function addQuotedJson(file: TextBytes, value: LosslessValue, isKept = false): void {
  if (typeof value === 'string') addText(file, value);
  else if (typeof value === 'number') file.addNumber(value);
  else if (value === null || typeof value !== 'object') file.addPlain(String(value));
  else if (Array.isArray(value)) addList(file, value, isKept);
  // Nothing but an object with a single member can be taken for another value.
  else if (isKept || onlyMemberOf(value) === undefined) addMembers(file, value as Item, isKept);
  else addQuotedJson(file, keepMapsInValue(value), true);
}

function addText(file: TextBytes, text: string): void {
  if (file.addPlain(text, 2)) return;
  file.add(isPlainText(text) ? `""${text}""` : withDoubledQuotes(JSON.stringify(text)));
}

function addList(file: TextBytes, list: LosslessValue[], isKept: boolean): void {
  file.addSign(Sign.OPENING_BRACKET);
  for (let index = 0; index < list.length; index++) {
    if (index > 0) file.addSign(Sign.COMMA);
    addQuotedJson(file, list[index]!, isKept);
  }
  file.addSign(Sign.CLOSING_BRACKET);
}

function addMembers(file: TextBytes, members: Item, isKept: boolean): void {
  file.addSign(Sign.OPENING_BRACE);
  let isFirst = true;
  for (const name in members) {
    const member = members[name];
    if (member === undefined) continue;
    if (!isFirst) file.addSign(Sign.COMMA);
    isFirst = false;
    addText(file, name);
    file.addSign(Sign.COLON);
    addQuotedJson(file, member, isKept);
  }
  file.addSign(Sign.CLOSING_BRACE);
}

export function withDoubledQuotes(text: string): string {
  return text.includes('"') ? text.replace(QUOTES, '""') : text;
}
