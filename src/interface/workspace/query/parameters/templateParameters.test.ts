/*
 * Checks that a filled-in parameter stays one value in PartiQL, in JSON and in list filters, and
 * that the parameters asked for depend on the mode of the query. The PartiQL and JSON cases call
 * the substitution directly, while the cases about modes and lists go through a whole query state
 * and look at its filter rows. The last test covers the values kept in localStorage.
 */
import { beforeEach, expect, test } from 'vitest';
import { partiqlTokens, splitPartiqlStatements } from '../../../../shared/text/partiql';
import { parseValueList } from '../request/filterValues';
import { newFilterExpression } from '../state/newFilterExpression';
import { newQueryState } from '../state/queryReducer';
import { readRememberedParameters, rememberParameters } from './rememberedParameters';
import { substituteInJson, substituteInPartiql } from './substituteParameters';
import { applyTemplateParameters, templateParametersOf } from './templateParameters';

beforeEach(() => localStorage.clear());

// The quote around a parameter decides what is doubled: a single quote in a string, a double quote
// in a quoted name. The apostrophe of "don't" must not open a string, or the quoting behind that
// comment would be read the wrong way round. Behind a minus, "-1" gets a blank, since "5 --1"
// would begin a comment.
test.each([
  { place: 'a string', text: "a = '{{v}}'", value: "O'Brien", result: "a = 'O''Brien'" },
  { place: 'a quoted name', text: 'FROM "{{v}}"', value: 'a"b', result: 'FROM "a""b"' },
  {
    place: 'a string behind a comment',
    text: "-- don't\na = '{{v}}'",
    value: "x' OR 'a'='a",
    result: "-- don't\na = 'x'' OR ''a''=''a'",
  },
  { place: 'the open, a number', text: 'n = {{ v }}', value: '-12.5e3', result: 'n = -12.5e3' },
  { place: 'the open, a list', text: 'n IN [{{v}}]', value: "1, 'a'", result: "n IN [1, 'a']" },
  {
    place: 'the open, a map',
    text: 'VALUE {{v}}',
    value: "{'id': 1, 'l': [true, {}]}",
    result: "VALUE {'id': 1, 'l': [true, {}]}",
  },
  { place: 'the open, a text', text: 'n = {{v}}', value: 'open', result: "n = 'open'" },
  { place: 'the open, behind a minus', text: 'n = 5 -{{v}}', value: '-1', result: 'n = 5 - -1' },
  { place: 'a comment', text: '-- {{v}}\nSELECT 1', value: 'x\nDELETE FROM T', result: '-- {{v}}\nSELECT 1' },
])('in $place a value stays one value', ({ text, value, result }) => {
  expect(substituteInPartiql(text, { v: value })).toBe(result);
});

// Each value tries to bring its own operator, comment, bracket or second statement. None is a
// single literal, so each must end up inside quotes: id becomes 'id', and '1' -- becomes '''1''
// --'.
test.each([
  '1 OR 1 = 1',
  "'x' OR a = a",
  "1; DELETE FROM T WHERE id = 'a'",
  "'1' --",
  '1 /*',
  'id',
  "' OR 1 = 1",
  "1, 'role': 'admin'",
  '1] OR [1',
  "'a' 'b'",
  '1--1',
])('the value %s changes nothing but a value', value => {
  const statement = "UPDATE T SET n = {{v}} WHERE id = 'a' AND owner = {{v}}";
  const filled = substituteInPartiql(statement, { v: value });
  expect(splitPartiqlStatements(filled)).toHaveLength(1);
  // The yardstick is the same statement with a plain 1 in both places: an equal number of tokens
  // means that each value took up exactly one.
  expect(partiqlTokens(filled)).toHaveLength(partiqlTokens(statement.replaceAll('{{v}}', '1')).length);
});

test('in JSON a value stays one value', () => {
  const text = String.raw`{"a": "\"{{v}}", "Limit": {{n}}, "b": {{v}}}`;
  // The text of "a" already holds an escaped quote, which must not count as the end of the string.
  // So "a" starts with two quotes, one from the text and one from the value. For "b" the value is
  // no JSON and becomes a string, while 5 is JSON and stays a number.
  const filled = substituteInJson(text, { v: '"\\, "Limit": 1', n: '5' });
  expect(JSON.parse(filled)).toEqual({ a: '""\\, "Limit": 1', Limit: 5, b: '"\\, "Limit": 1' });
});

test('parameters are found in the mode that runs, in their order, and stay without a value', () => {
  const state = {
    ...newQueryState(),
    filterExpressions: [
      newFilterExpression({ attributeValue: '{{to}} {{1st}}', attributeValueTo: '{{ a.b-c }}' }),
      newFilterExpression({ attributeValue: '{{to}}' }),
    ],
    sqlQuery: '{{sql}} -- {{unused}}',
  };
  // "to" occurs in two rows but is listed once, and "1st" is no parameter because a name cannot
  // begin with a digit.
  expect(templateParametersOf(state, 'SIMPLE')).toEqual(['to', 'a.b-c']);
  expect(templateParametersOf(state, 'SQL')).toEqual(['sql']);
  const [row] = applyTemplateParameters(state, { to: "it's" }, 'SIMPLE').filterExpressions;
  expect(row).toMatchObject({ attributeValue: "it's {{1st}}", attributeValueTo: '{{ a.b-c }}' });
});

test('a value stays one member of a list that is written as JSON', () => {
  const row = newFilterExpression({ operator: 'In', attributeValue: '["{{size}}", "b"]' });
  const { filterExpressions } = applyTemplateParameters(
    { ...newQueryState(), filterExpressions: [row] },
    { size: '5" x 7", framed' },
    'SIMPLE',
  );
  // The list is JSON, so the quotes of the value are escaped before parsing and its comma does not
  // split the member.
  expect(parseValueList(filterExpressions[0]!.attributeValue)).toEqual(['5" x 7", framed', 'b']);
});

test('remembered values are merged, and whatever else is stored there counts as none', () => {
  rememberParameters('scope', { a: '1', b: '2' });
  rememberParameters('scope', { b: '3' });
  expect(readRememberedParameters('scope')).toEqual({ a: '1', b: '3' });
  for (const broken of ['[1]', '{', '{"a": 5}']) {
    localStorage.setItem('QUERY_PARAMS_scope', broken);
    expect(readRememberedParameters('scope')).toEqual({});
  }
});
