/*
 * Runs the type writers for TypeScript, Go, Rust, C# and Python on small sets of items and checks
 * the text they return, in full or by telling pieces. The worker module is replaced by a class
 * from the test support folder. Several tests share two items that differ on purpose, so that
 * unions, optional fields and reserved names all occur.
 */
import { expect, test, vi } from 'vitest';
import { csharpTypes, generateTypes, goTypes, pythonTypes, rustTypes, typeScriptTypes } from '..';

// Vitest moves this call above the imports, so the replacement is in place before the writers
// load. The class is imported inside the factory for the same reason.
vi.mock('./writeTypes.worker?worker', async () => ({
  default: (await import('../../../../test/support/snippets/typesWorker')).TypesWorker,
}));

/**
 * The second item has no place, and its code is a text where the first has a number. The first
 * total is larger than a JavaScript number can hold exactly.
 */
const items = [
  {
    id: '1',
    createdAt: '2027-01-01T00:00:00Z',
    total: { $number: '12345678901234567890' },
    tags: { $set: ['a'] },
    raw: { $binary: 'AA==' },
    place: { city: 'Oslo' },
    code: 1,
    try: true,
  },
  { id: '2', createdAt: 'soon', total: 1, tags: { $set: ['b'] }, raw: { $binary: 'AQ==' }, code: 'x', try: false },
];

// The set comes out as a list and the binary value as its base64 text. Only the first item has a
// place, hence the question mark.
test('types say what a program reads from the table, also where items differ', async () => {
  expect(await typeScriptTypes(items)).toBe(`export interface SorvantaGeneratedType {
    id:        string;
    createdAt: string;
    total:     number;
    tags:      string[];
    raw:       string;
    place?:    Place;
    code:      number | string;
    try:       boolean;
}

export interface Place {
    city: string;
}
`);
});

// Two declarations in all: the mixed attribute must not bring a union type along.
test('Go reads a value of several kinds without functions of its own', async () => {
  const types = await goTypes(items);
  expect(types).toMatch(/^\tCode +interface\{\} +`json:"code"`$/m);
  expect(types.match(/^type \w+/gm)).toEqual(['type SorvantaGeneratedType', 'type Place']);
});

test('Rust types need no import and may have the names of keywords', async () => {
  const types = await rustTypes(items);
  expect(types).not.toMatch(/^use /m);
  expect(types).toContain('#[derive(Debug, Clone, serde::Serialize, serde::Deserialize)]\npub struct Place');
  expect(types).toContain('pub r#try: bool,');
});

test('C# reads a value of several kinds without converters', async () => {
  const types = await csharpTypes(items);
  expect(types).toMatch(/^namespace SorvantaGenerated\n\{\n {4}public partial class/m);
  expect(types).toContain('public object Code { get; set; }');
  expect(types).not.toMatch(/Converter|^ *using /m);
});

// One differing item in 52 is enough: 2 ** 64 does not fit int64, 0.5 is no integer, and the last
// item has no lines, which makes that field a pointer.
test('one item that differs counts among many that are alike', async () => {
  const alike = Array.from({ length: 50 }, (_, total) => ({ total, lines: [{ price: total }] }));
  const types = await goTypes([...alike, { total: 1, lines: [{ price: 1 }, { price: 0.5 }] }, { total: 2 ** 64 }]);
  expect(types).toMatch(/Total +float64/);
  expect(types).toMatch(/Price +float64/);
  expect(types).toMatch(/Lines +\*\[\]Line/);
});

// 600 different names are above the limit of 500 up to which writeTypes lets the library infer
// maps.
test('items of a table with hundreds of attributes still have a type of their own', async () => {
  const sparse = Array.from({ length: 600 }, (_, index) => ({ [`reading${index}`]: index }));
  expect(await typeScriptTypes(sparse)).toContain('export interface SorvantaGeneratedType {');
});

test('Python types come with the function that makes them from an item', async () => {
  expect(await pythonTypes(items)).toContain('def sorvanta_generated_type_from_dict(');
});

test('without items there are no types', async () => {
  expect(await generateTypes([null, []], 'java')).toBe('');
});
