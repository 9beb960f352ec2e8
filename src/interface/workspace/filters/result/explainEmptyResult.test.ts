/*
 * Pins down the sentences that explain empty results and idle filters, and the changed row that a
 * remedy offers. The tests build filter rows with newFilterExpression and pass them with a few
 * items to one of two functions. explainEmptyResult takes the items of the last read that had
 * some, explainIdleFilter those that the filter has let through, and both may be given earlier
 * items to judge by.
 */
import { expect, test } from 'vitest';
import type { Item } from '../../../../shared/values';
import { newFilterExpression } from '../../query/state/newFilterExpression';
import type { FilterExpression } from '../../types';
import { explainEmptyResult, explainIdleFilter } from './explainEmptyResult';

/**
 * The two items disagree where a case needs it: "mixed" is a text in one and a number in the
 * other, "name" differs by a capital letter, and much is in the first one only, which gives "1 of
 * the last 2 rows". "codes" is a set while "tags" is a plain list, and $number wraps a number too
 * long for a JavaScript number. "a.b" is one name with a dot, not a path.
 */
const ITEMS: Item[] = [
  {
    id: 'A-1',
    total: 59,
    size: { width: 5 },
    tags: ['a'],
    codes: { $set: [5] },
    mixed: '1',
    name: 'Ann',
    last: 'Dvořák',
    phone: '0152 9663-158',
    address: { city: { name: 'Hamburg' } },
    lines: [{ sku: 'COF-102' }],
  },
  { id: 'A-2', name: 'ann', total: { $number: '12345678901234567890' }, mixed: 1, 'a.b': 'x' },
];

// Each case has the fields of a filter, the sentence and the type of the offered row. Without a
// third entry, no remedy is expected.
test.each<[Partial<FilterExpression>, string | undefined, string?]>([
  [{ attributeName: 'tot' }, 'The last 2 rows found here had no attribute "tot". Others may have it.'],
  [
    { attributeName: 'total' },
    '"total" held numbers wherever the last 2 rows found here had it, but is compared with texts.',
    'Number',
  ],
  [
    { attributeName: 'size.width', operator: '>' },
    '"size.width" held numbers wherever the last 2 rows found here had it, but is compared with texts.',
    'Number',
  ],
  [
    { attributeName: 'id', attributeType: 'Number' },
    '"id" held texts wherever the last 2 rows found here had it, but is compared with numbers.',
    'String',
  ],
  [
    { attributeName: 'total', attributeValue: 'much' },
    '"total" held numbers wherever the last 2 rows found here had it, but is compared with texts.',
  ],
  [
    { attributeName: 'total', attributeType: 'Number', operator: '<', attributeValue: '2025-02-01' },
    '"total" held numbers wherever the last 2 rows found here had it, but is compared with texts.',
  ],
  // No number begins with another, and "=" would find something else.
  [
    { attributeName: 'total', operator: 'Begins With', attributeValue: '5' },
    '"total" held numbers wherever the last 2 rows found here had it, but is compared with texts.',
  ],
  [{ attributeName: 'total', attributeType: 'Number', operator: 'In', attributeValue: '5, 6' }, undefined],
  [{ attributeName: 'a.b', attributePathMode: 'Literal attribute' }, undefined],
  [{ attributeName: 'tags', operator: 'Contains' }, undefined],
  [
    { attributeName: 'codes', operator: 'Contains' },
    '"codes" held sets of numbers wherever the last 2 rows found here had it, but is searched for a text.',
    'Number',
  ],
  [
    { attributeName: 'codes', operator: 'Contains All', attributeValue: '5, 6' },
    '"codes" held sets of numbers wherever the last 2 rows found here had it, but is searched for a text.',
    'Number',
  ],
  [
    { attributeName: 'address', operator: 'Contains', attributeValue: 'Hamburg' },
    '"address" held maps wherever the last 2 rows found here had it. A filter compares only a single entry of them.',
    'String',
  ],
  [
    { attributeName: 'address', operator: 'Contains', attributeValue: 'Bremen' },
    '"address" held maps wherever the last 2 rows found here had it. A filter compares only a single entry of them.',
  ],
  [
    { attributeName: 'lines', operator: 'Contains', attributeValue: 'COF-102' },
    '"lines" held lists wherever the last 2 rows found here had it. A filter finds only whole entries of them, and nothing within.',
  ],
  [
    { attributeName: 'tags', attributeValue: 'a' },
    '"tags" held lists wherever the last 2 rows found here had it, and "=" compares them as a whole.',
    'String',
  ],
  [
    { attributeName: 'id', attributeValue: 'X-1 ' },
    'The value that is searched in "id" begins or ends with a blank.',
    'String',
  ],
  [
    { attributeName: 'id', attributeValue: 'a-1 ' },
    '1 of the last 2 rows found here had "A-1" in "id". Every capital letter, accent, blank and sign counts.',
    'String',
  ],
  [{ attributeName: 'name', attributeValue: 'ann' }, undefined],
  [
    { attributeName: 'address.city.name', operator: 'Contains', attributeValue: 'hamb' },
    '1 of the last 2 rows found here had "Hamb" in "address.city.name". Every capital letter, accent, blank and sign counts.',
    'String',
  ],
  [
    { attributeName: 'address.city.name', attributeValue: 'burg' },
    '1 of the last 2 rows found here had "burg" as a part of "address.city.name".',
    'String',
  ],
  [{ attributeName: 'lines', attributeValue: '' }, '1 of the last 2 rows found here had no "lines".', 'String'],
  [{ attributeName: 'id', attributeValue: '>=A' }, '">=" is taken for a part of the value.', 'String'],
  [
    { attributeName: 'last', attributeValue: 'dvorak' },
    '1 of the last 2 rows found here had "Dvořák" in "last". Every capital letter, accent, blank and sign counts.',
    'String',
  ],
  [{ attributeName: 'lines', operator: 'Is Null' }, '1 of the last 2 rows found here had no "lines".', 'String'],
  [
    { attributeName: 'phone', attributeValue: '01529663158' },
    '1 of the last 2 rows found here had "0152 9663-158" in "phone". Every capital letter, accent, blank and sign counts.',
    'String',
  ],
  [
    { attributeName: 'mixed', attributeType: 'Number', attributeValue: '1 ' },
    '1 of the last 2 rows found here had the text "1" in "mixed", which is no number.',
    'String',
  ],
  [{ attributeName: 'city' }, 'The last 2 rows found here had no attribute "city". Others may have it.', 'String'],
  [{ attributeName: 'mixed' }, undefined],
  [{ attributeName: 'none', operator: 'Not Exists' }, undefined],
  [{ attributeName: '' }, undefined],
])('%j: %s', (fields, text, remedyType) => {
  // The value 59 stands unless a case brings its own. It can be read as a number, so "total" is
  // offered as Number; "much" cannot, and gets the sentence without an offer.
  const reason = explainEmptyResult([newFilterExpression({ attributeValue: '59', ...fields })], ITEMS);
  // Only the type of the remedy is compared: for "dvorak" it must be String, while the spelling
  // that it would search for is not checked here.
  expect([reason?.text, reason?.remedy?.row.attributeType]).toEqual([text, remedyType]);
  // "Hamburg" is held inside the map, at city.name, so the remedy must point to that entry.
  // "Bremen" is in none of the items and has no remedy.
  if (fields.attributeValue === 'Hamburg') expect(reason?.remedy?.row.attributeName).toBe('address.city.name');
});

test.each([
  { operator: 'Between', attributeValue: '2026-12-27', attributeValueTo: '2026-12-28' },
  { operator: '<=', attributeValue: '2026-12-28' },
] as const)('the times of the last day are missed: %j', fields => {
  // The upper limit is in attributeValueTo for Between and in attributeValue for "<=", and both
  // must lead to the same sentence.
  const row = newFilterExpression({ attributeName: 'at', ...fields });
  // As texts, "2026-12-28T11:15" begins with "2026-12-28" and is longer, so it comes after it and
  // the limit leaves it out.
  const items = ['2026-12-27T08:00', '2026-12-28T11:15'].map(at => ({ at }));
  // The filter has found the first item only; the second is known from the earlier ones and
  // becomes the example in the sentence.
  const { text, remedy } = explainIdleFilter([row], items.slice(0, 1), items)!;
  expect(text).toBe('"at" up to 2026-12-28 leaves out the times that begin so, such as 2026-12-28T11:15.');
  // "~" comes after "T" in the order of characters, so the limit "2026-12-28~" takes in the times
  // of that day. All values of the row are searched because the limit may be in either field.
  expect(Object.values(remedy!.row)).toContain('2026-12-28~');
  // The offered row must not be explained in turn, or its own remedy would bring up the next note.
  expect(explainIdleFilter([remedy!.row], items)).toBeUndefined();
});

test('who leaves out a text is told of rows that have it in other letters', () => {
  const row = newFilterExpression({ attributeName: 'name', operator: '!=', attributeValue: 'ANN' });
  // "ANN" is in neither item, so "!=" leaves out nothing. The sentence counts the rows with the
  // spelling it names, here "Ann", and the remedy keeps the operator, so that it leaves that row
  // out.
  expect(explainIdleFilter([row], ITEMS)).toMatchObject({
    text: '1 of these rows came with "Ann" in "name". Every capital letter, accent, blank and sign counts.',
    remedy: { row: { operator: '!=', attributeValue: 'Ann' } },
  });
});

test.each([
  [[], 'Days in "at" are written like 2026-12-27.'],
  [[{ at: '2026-12-27T08:00' }], 'Days in "at" are written like 2026-12-27.'],
])('a day as on paper finds nothing, or anything: %j', (found, text) => {
  // Texts are compared from the left, so "01.10.2026" is placed by its day: its "0" comes before
  // the "2" of any year from 2000 on.
  const row = newFilterExpression({ attributeName: 'at', operator: '<', attributeValue: '01.10.2026' });
  const items = [{ at: '2026-12-27T08:00' }];
  // Without found rows the question is why nothing came, with some it is why the filter did
  // nothing. Both ways must give the same advice on how to write the day.
  const reason = found.length > 0 ? explainIdleFilter([row], found, items) : explainEmptyResult([row], items);
  expect(reason?.text).toBe(text);
});

test('rows without the attribute are not NULL', () => {
  // Only the first item has "lines"; the second passes "Is Not Null" because it lacks the
  // attribute.
  const row = newFilterExpression({ attributeName: 'lines', operator: 'Is Not Null' });
  expect(explainIdleFilter([row], ITEMS)?.text).toMatch(/^1 of these rows came with no "lines", which is not NULL\./);
});

test('digits that are kept as texts are told to be in another order than numbers', () => {
  // Compared as texts, "100" and "14" share the "1", and then "0" comes before "4". So ">" misses
  // "100", although 100 is the larger number.
  const row = newFilterExpression({ attributeName: 'days', operator: '>', attributeValue: '14' });
  // The values are passed as found rows without any earlier ones, so the function has nothing else
  // to judge by.
  const explain = (...days: unknown[]) =>
    explainIdleFilter([row], days.map(value => ({ days: value })) as Item[])?.text;
  expect(explain('30', '100')).toBe(
    '"days" holds texts, which are compared letter by letter: "100" comes before "14".',
  );
  // "30" and "15" come after "14" as texts and as numbers alike, so there is nothing to warn of.
  // "later" is no number, so the texts are not all digits.
  expect([explain('30', '15'), explain('30', 'later')]).toEqual([undefined, undefined]);
});

test('two values of one attribute are found by OR only', () => {
  const rows = ['children', 'workshop'].map(attributeValue =>
    newFilterExpression({ attributeName: 'kind', attributeValue }),
  );
  // The contradiction follows from the rows alone, with no items at hand. The first row has none
  // before it to differ from, so the second is the one that is offered with OR.
  expect(explainEmptyResult(rows, [])).toMatchObject({
    text: '"kind" cannot be equal to both values.',
    remedy: { row: { attributeValue: 'workshop', logicalEvaluation: 'OR' } },
  });
  // A list can hold both values, so the rows do not contradict each other and the sentence on
  // lists must come instead.
  const lists = [{ id: 'a', kind: ['children', 'workshop'] }];
  expect(explainEmptyResult(rows, lists)?.text).toContain('"kind" held lists');
  // By OR, this one would hold for "workshop" only.
  const day = newFilterExpression({ attributeName: 'day', attributeValue: '1' });
  // With a third condition there is no offer, and toEqual would fail if a remedy came along.
  expect(explainEmptyResult([...rows, day], [])).toEqual({ text: '"kind" cannot be equal to both values.' });
  const other: FilterExpression = { ...day, logicalEvaluation: 'OR' };
  // The OR between them puts the two values into separate alternatives, so they need not hold at
  // once.
  expect(explainEmptyResult([rows[0]!, other, rows[1]!], [])).toBeUndefined();
});

test('a narrow result speaks only for itself, and larger ones before it for the table', () => {
  // Neither the last row, A-3, nor an empty list has a "total". The items before them do, so the
  // sentence must name those and count two rows.
  const row = newFilterExpression({ attributeName: 'total', attributeValue: '59' });
  // The tab may have shown another table meanwhile.
  for (const last of [[{ id: 'A-3' }], []])
    expect(explainEmptyResult([row], last, ITEMS)).toMatchObject({
      text: '"total" held numbers wherever the 2 rows found here before had it, but is compared with texts.',
      remedy: { row: { attributeType: 'Number' } },
    });
  // Without the earlier items, the one last row is all there is to speak of, and no type can be
  // told.
  expect(explainEmptyResult([row], [{ id: 'A-3' }])?.text).toBe(
    'The last row found here had no attribute "total". Others may have it.',
  );
});

test.each<[Partial<FilterExpression>, string | undefined]>([
  [{ attributeName: 'total', operator: '=' }, 'Number'],
  [{ attributeName: 'id', operator: '=' }, undefined],
  [{ attributeName: 'total', operator: '!=' }, 'Number'],
  [{ attributeName: 'total', operator: 'Not Between' }, 'Number'],
  [{ attributeName: 'total', operator: '!=', attributeType: 'Number' }, undefined],
  [{ attributeName: 'total', operator: 'Not Exists' }, undefined],
  [{ attributeName: 'mixed', operator: '!=' }, undefined],
  [{ attributeName: 'none', operator: '!=' }, undefined],
])('a filter that does nothing because of its type is told: %j', (fields, remedyType) => {
  // A number is never equal to the text "59", so "!=" lets every "total" through, and Number is
  // offered. There is no offer where the type already fits, does not matter to the operator, is
  // mixed, or cannot be told because no item has the attribute.
  const reason = explainIdleFilter([newFilterExpression({ attributeValue: '59', ...fields })], ITEMS);
  expect(reason?.remedy?.row.attributeType).toBe(remedyType);
});

test('a filter that has left nothing but NULL may have left out all else', () => {
  const row = newFilterExpression({ attributeName: 'note', operator: '!=', attributeValue: 'by train' });
  // One row has NULL and the other no "note" at all. Neither tells which type the attribute has
  // elsewhere, so no other type may be offered.
  expect(explainIdleFilter([row], [{ id: 'a', note: null }, { id: 'b' }])).toBeUndefined();
});

test('neither NULL nor a stray text hides that an attribute holds numbers', () => {
  const row = newFilterExpression({ attributeName: 'total', attributeValue: '59' });
  // The first item has its number as a text, the next two have real numbers and the last has NULL.
  const [stray, ...others]: Item[] = [{ total: '40' }, { total: 59 }, { total: 7 }, { total: null }];
  const explain = (items: Item[]) => explainEmptyResult([row], items)?.text;
  // NULL does not count as a type, but its row does count as one of the last 3. With the stray
  // text added, two numbers stand against one text, which turns "numbers" into "mostly numbers".
  expect(explain(others)).toContain('"total" held numbers wherever the last 3 rows');
  expect(explain([stray!, ...others])).toContain('"total" held mostly numbers wherever the last 4 rows');

  // The only row found has the text, so the find by itself would suggest that the type is right.
  // The earlier items show that most have numbers, which this filter leaves out.
  const { text, remedy } = explainIdleFilter([row], [stray!], [stray!, ...others])!;
  expect(text).toBe('"total" held mostly numbers, but is compared with texts: this filter leaves them out.');
  expect(remedy?.row.attributeType).toBe('Number');
  const word = { ...row, attributeValue: 'open' };
  // "open" cannot be read as a number, so there is no other type to offer and nothing is said.
  expect(explainIdleFilter([word], [stray!], [stray!, ...others])).toBeUndefined();
});

test('a filter that found only the last of many rows is not said to have found none', () => {
  const row = newFilterExpression({ attributeName: 'total', attributeValue: 'open' });
  // Joined by OR, this row can bring all the items by itself, so the one on "total" may have found
  // none of them.
  const other = newFilterExpression({ attributeName: 'owner', attributeValue: 'me', logicalEvaluation: 'OR' });
  const numbers = Array.from({ length: 1000 }, (): Item => ({ total: 1, owner: 'me' }));
  expect(explainIdleFilter([row, other], numbers)?.text).toContain('has found none of these rows');
  // The row that "total" did find is the 1,001st. To say "none", the whole result has to be looked
  // through, not just its beginning.
  expect(explainIdleFilter([row, other], [...numbers, { total: 'open' }])).toBeUndefined();
  // Alone, it has found them: they were changed since.
  expect(explainIdleFilter([row], numbers)).toBeUndefined();
});
