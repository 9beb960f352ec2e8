import {
  type Item,
  isAttributeValue,
  isMapTag,
  isPlainMap,
  type LosslessValue,
  onlyMemberOf,
} from '../../../shared/values';
import { isPlainText } from '../json/isPlainText';
import { Sign, type TextBytes } from './TextBytes';

const QUOTES = /"/g;

/** How many double quotes stand for one: 2 within a quoted cell of a CSV file. */
type QuoteCount = 1 | 2;

/** Adds an item as JSON text, in less time than `JSON.stringify` takes. */
export function addJsonItem(file: TextBytes, item: LosslessValue): void {
  if (isPlainMap(item)) addMembers(file, item, 1);
  else addJson(file, item, 1);
}

/**
 * Adds the value of an attribute as JSON text. Files may also have values in DynamoDB's own form, such as
 * `{"S":"text"}`, so a map that looks like one is marked as a map: whoever reads the file back would get the text.
 */
export function addJson(file: TextBytes, value: LosslessValue, quotes: QuoteCount): void {
  if (typeof value === 'string') addText(file, value, quotes);
  else if (typeof value === 'number') file.addNumber(value);
  else if (value === null || typeof value !== 'object') file.addPlain(String(value));
  else if (Array.isArray(value)) addList(file, value, quotes);
  // Nothing but an object with a single member can be taken for another value.
  else if (onlyMemberOf(value) === undefined) addMembers(file, value as Item, quotes);
  else if (isMapTag(value)) addMarkedMap(file, value.$map, quotes);
  else if (isAttributeValue(value)) addMarkedMap(file, value as Item, quotes);
  else addMembers(file, value as Item, quotes);
}

function addText(file: TextBytes, text: string, quotes: QuoteCount): void {
  if (file.addPlain(text, quotes)) return;
  const json = isPlainText(text) ? text : JSON.stringify(text).slice(1, -1);
  addQuotes(file, quotes);
  file.add(quotes === 1 ? json : withDoubledQuotes(json));
  addQuotes(file, quotes);
}

function addQuotes(file: TextBytes, quotes: QuoteCount): void {
  file.addSign(Sign.QUOTE);
  if (quotes === 2) file.addSign(Sign.QUOTE);
}

function addList(file: TextBytes, list: LosslessValue[], quotes: QuoteCount): void {
  file.addSign(Sign.OPENING_BRACKET);
  for (let index = 0; index < list.length; index++) {
    if (index > 0) file.addSign(Sign.COMMA);
    addJson(file, list[index]!, quotes);
  }
  file.addSign(Sign.CLOSING_BRACKET);
}

function addMarkedMap(file: TextBytes, members: Item, quotes: QuoteCount): void {
  file.addSign(Sign.OPENING_BRACE);
  addText(file, '$map', quotes);
  file.addSign(Sign.COLON);
  addMembers(file, members, quotes);
  file.addSign(Sign.CLOSING_BRACE);
}

function addMembers(file: TextBytes, members: Item, quotes: QuoteCount): void {
  file.addSign(Sign.OPENING_BRACE);
  let isFirst = true;
  for (const name in members) {
    const member = members[name];
    if (member === undefined) continue;
    if (!isFirst) file.addSign(Sign.COMMA);
    isFirst = false;
    addText(file, name, quotes);
    file.addSign(Sign.COLON);
    addJson(file, member, quotes);
  }
  file.addSign(Sign.CLOSING_BRACE);
}

export function withDoubledQuotes(text: string): string {
  return text.includes('"') ? text.replace(QUOTES, '""') : text;
}
