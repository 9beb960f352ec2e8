// biome-ignore-all lint/suspicious/noTemplateCurlyInString: templates of the designer
import { expect, test } from 'vitest';
import { createDesignerModel } from '../createDesignerModel';
import { entityModels } from '../entityModels';
import { cellOf } from '../rows';
import type { Cells, DesignerModel } from '../types';
import {
  addAttributeToEntityType,
  addItem,
  duplicateRow,
  populateRow,
  removeAttribute,
  removePartition,
  setTemplateOfEntityType,
  updateCell,
  updateRow,
} from '.';

/**
 * The template member is left out when none is given, since spreading undefined adds nothing.
 */
const text = (value: string, template?: string) => ({ type: 'string', value, ...(template && { template }) });
const number = (value: unknown) => ({ type: 'number', value });

/** Rows are named by their place: "0", "1" … */
function modelOf(...rows: Cells[]): DesignerModel {
  // The selected key starts as pk and sk, so pk is the partition in each test that does not swap
  // the indexes.
  const model = createDesignerModel({
    modelName: 'm',
    partitionKey: 'pk',
    sortKey: 'sk',
    entityTypeAttributeName: 'type',
  });
  // The rows go in as given, without sorting, so an order that differs afterwards comes from the
  // edit. Fixed ids let a test name a row by its place before the edit.
  return { ...model, data: rows.map((cells, index) => ({ ...cells, __id: String(index) })) };
}

/**
 * A row without the attribute gives undefined, which keeps it apart from a row whose text is
 * empty.
 */
const valuesOf = ({ data }: DesignerModel, name: string) => data.map(row => cellOf(row, name)?.value);

test('a partition is renamed as a whole, but not where a template makes its name', () => {
  const model = modelOf(
    { pk: text('b') },
    { pk: text('b') },
    { pk: text('b', '${id}') },
    { pk: text('') },
    { pk: text('') },
  );
  const rename = (rowId: string) => updateCell(model, { rowId, attribute: 'pk', cell: text('a') });
  // Rows 0 and 1 share the plain text "b" and both become "a". Row 2 shows "b" as well, but its
  // template makes it, so it stays and sorts last.
  expect(valuesOf(rename('1'), 'pk')).toEqual(['', '', 'a', 'a', 'b']);
  // Starting from the templated row changes that row alone: its new plain cell replaces the
  // template, and the two plain "b" rows stay.
  expect(valuesOf(rename('2'), 'pk')).toEqual(['', '', 'a', 'b', 'b']);
  // An empty key is not a shared name, so only row 3 changes and row 4 stays empty.
  expect(valuesOf(rename('3'), 'pk')).toEqual(['', 'a', 'b', 'b', 'b']);
});

test('a row edited as text keeps its templates where their texts stay', () => {
  const model = modelOf({ pk: text('u#1', 'u#${id}'), sk: text('1', '${id}'), id: number(1) });
  // The pk cell comes in without its template but with the text "u#1" that the template gave, so
  // the template survives. The sk text goes from "1" to "2", which drops its template. The id is
  // not passed and stays.
  const changed = updateRow(model, '0', { pk: text('u#1'), sk: text('2') });
  expect(changed.data[0]).toEqual({ __id: '0', pk: text('u#1', 'u#${id}'), sk: text('2'), id: number(1) });
  // Identity matters here, not just equality: ModelStore.edit records a step for undo whenever it
  // gets another object.
  expect(updateRow(model, '0', { pk: text('u#1'), id: number(1) })).toBe(model);
});

test('new items have every key, also those of the table behind another index', () => {
  const { indexes, ...model } = modelOf({ pk: text('a') });
  const other = { name: 'gsi', hash: 'owner', isSelected: true };
  // The index with the hash "owner" is now the selected one and has no sort key, while pk and sk
  // still belong to the table at position 0.
  const byOwner = { ...model, indexes: [{ ...indexes[0]!, isSelected: false }, other] };
  const added = addItem(byOwner, text('ann'), { note: text('x') }).data.at(-1);
  expect(added).toMatchObject({ owner: text('ann'), note: text('x'), pk: text('~new~'), sk: text('~new~') });
  // A partition cell without a value names no partition, so nothing is added.
  expect(addItem(byOwner, { type: 'string' })).toBe(byOwner);
  const copied = duplicateRow(modelOf({ pk: text('a') }, { pk: text('b') }), '0');
  // The copy is appended first and then sorted, which puts it beside its original and before "b".
  expect(valuesOf(copied, 'pk')).toEqual(['a', 'a', 'b']);
  expect(new Set(copied.data.map(({ __id }) => __id)).size).toBe(3);
  // Both the original and its copy go, as a partition is matched by its value and not by row ids.
  expect(valuesOf(removePartition(copied, text('a')), 'pk')).toEqual(['b']);
});

test('an item becomes one of another type and loses no value that fits it', () => {
  const user = {
    type: text('user'),
    pk: text('a'),
    sk: text('1', '${id}'),
    id: text(''),
    age: number(1),
    isNew: { type: 'boolean', value: true },
    tags: { type: 'list', value: [] },
  };
  const model = modelOf(user, {
    type: text('~new~'),
    pk: text('b'),
    id: text('7'),
    age: text('old'),
    isNew: text('yes'),
    gone: text('x'),
  });
  // The first row supplies the attributes of "user". The edited row is still second afterwards,
  // because partition "b" sorts after "a".
  const populated = populateRow(model, '1', entityModels(model)[0]!).data[1];
  // The texts "old" and "yes" stay as they are instead of turning into a number and a boolean. The
  // missing sk gets the template, the missing tags an empty list, and "gone" disappears because a
  // user has no such attribute.
  expect(populated).toEqual({
    __id: expect.any(String),
    type: text('user'),
    pk: text('b'),
    sk: { type: 'string', template: '${id}' },
    id: text('7'),
    age: text('old'),
    isNew: text('yes'),
    tags: { type: 'list', value: [] },
  });
});

test('what is done to an entity type leaves all other items alone', () => {
  const model = modelOf({ type: text('a'), x: text('1') }, { type: text('b'), x: text('2') }, { x: text('3') });
  expect(valuesOf(removeAttribute(model, 'x', 'a'), 'x')).toEqual([undefined, '2', '3']);
  // With no entity type given, only the third row is meant, since it is the one that has no type.
  expect(valuesOf(removeAttribute(model, 'x'), 'x')).toEqual(['1', '2', undefined]);
  expect(valuesOf(addAttributeToEntityType(model, 'y', 'b'), 'y')).toEqual([undefined, '~new~', undefined]);
  const templated = setTemplateOfEntityType(model, { attribute: 'x', entityType: 'b', template: '${type}' });
  expect(templated.data.map(row => cellOf(row, 'x')?.template)).toEqual([undefined, '${type}', undefined]);
});
