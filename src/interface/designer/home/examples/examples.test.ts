/*
 * Imports each example and checks it from end to end: its name and size, the text of its cells,
 * and its access patterns. A pattern is run as in the designer, by selecting its index and then
 * filtering the rows, so a key template that no longer fits a query shows up here.
 */
import { expect, test } from 'vitest';
import { shownText } from '../../cells/shownText';
import { importModelState } from '../../files';
import { cellsOf, loadModelQueries, selectedIndexOf, selectIndex } from '../../model';
import { visibleDesignerRows } from '../../query/visibleDesignerRows';
import { EXAMPLE_MODELS } from '.';

// The counts must follow the examples. `indexes` includes the primary one, so two secondary
// indexes make 3.
test.each([
  { name: 'Credit Card Offers', modelName: 'Credit Card Offers Data Model', items: 48, patterns: 0, indexes: 3 },
  { name: 'Discussion Forum', modelName: 'AWS Discussion Forum Data Model-Forum', items: 8, patterns: 0, indexes: 1 },
  { name: 'ACL.json', modelName: 'ACL', items: 5, patterns: 8, indexes: 2 },
  { name: 'Banking.json', modelName: 'Online Banking', items: 8, patterns: 2, indexes: 3 },
  { name: 'FlightFares.json', modelName: 'Reservations', items: 21, patterns: 10, indexes: 3 },
  { name: 'Hospital.json', modelName: 'Hospital', items: 8, patterns: 12, indexes: 5 },
  { name: 'HotelReservations.json', modelName: 'HotelReservations', items: 5, patterns: 6, indexes: 2 },
])('$name opens whole, and each of its access patterns finds something', ({ name, items, patterns, ...expected }) => {
  const { model: file } = EXAMPLE_MODELS.find(example => example.name === name)!;
  const model = importModelState(file);
  expect({ modelName: model.modelName, indexes: model.indexes.length }).toEqual(expected);
  expect(model.data).toHaveLength(items);
  expect(model.data.flatMap(row => cellsOf(row).map(([, cell]) => shownText(cell, row)))).not.toContain('!ERR');

  // Looks the queries up by model name, so the import above has to run first.
  const queries = loadModelQueries(model.modelName);
  expect(queries).toHaveLength(patterns);
  const found = queries.map(query => {
    const index = selectedIndexOf(selectIndex(model, query.currentIndex));
    return [query.name, visibleDesignerRows({ data: model.data, index, query }).length > 0];
  });
  // Compares the list of failures with an empty one, so that a failing run names the patterns that
  // found nothing.
  expect(found.filter(([, hasItems]) => !hasItems)).toEqual([]);
});
