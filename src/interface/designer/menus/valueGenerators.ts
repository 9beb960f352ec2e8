/*
 * Defines the sample values that can be put into a cell and loads the library behind them on
 * demand. Each generator returns a complete cell, with a type and a value that fit together. Only
 * the type of the library is imported at the top; it is gone at runtime, so the library itself
 * arrives with the first call of loadFaker.
 */
import type { Faker } from '@faker-js/faker';
import { bytesToBase64 } from '../../../shared/values';
import type { DesignerAttributeValue } from '../model';

export interface ValueGenerator {
  /**
   * Shown in the menu and also used in the id of the entry, so labels have to differ from each
   * other.
   */
  readonly label: string;
  /**
   * Has to return at once. Generators that need no sample data leave out the parameter.
   */
  readonly generate: (faker: Faker) => DesignerAttributeValue;
}

/**
 * For the generators that yield plain strings.
 */
const text = (value: string): DesignerAttributeValue => ({ type: 'string', value });
const LARGEST_NUMBER = 99_999;

/** Sample values for a cell, in the order of the menu. */
export const VALUE_GENERATORS: readonly ValueGenerator[] = [
  // Nobody reads mail there.
  { label: 'Email', generate: faker => text(faker.internet.email({ provider: 'example.com' }).toLowerCase()) },
  { label: 'Datetime Now ISO', generate: () => text(new Date().toISOString()) },
  { label: 'Image URL', generate: faker => text(faker.image.url()) },
  { label: 'URL', generate: faker => text(faker.internet.url()) },
  { label: 'Sentence', generate: faker => text(faker.lorem.sentence()) },
  { label: 'Word', generate: faker => text(faker.lorem.word()) },
  { label: 'Phone Number', generate: faker => text(faker.phone.number()) },
  { label: 'UUID', generate: () => text(crypto.randomUUID()) },
  { label: 'Number', generate: () => ({ type: 'number', value: randomNumber() }) },
  { label: 'IP', generate: faker => text(faker.internet.ipv4()) },
  { label: 'Boolean', generate: () => ({ type: 'boolean', value: Math.random() < 0.5 }) },
  { label: 'Null', generate: () => ({ type: 'null', value: null }) },
  {
    label: 'Map',
    generate: faker => ({ type: 'map', value: { city: faker.location.city(), street: faker.location.street() } }),
  },
  { label: 'List of words', generate: faker => ({ type: 'list', value: words(faker) }) },
  { label: 'String Set', generate: faker => ({ type: 'stringSet', value: [...new Set(words(faker))] }) },
  {
    label: 'Number Set',
    // The three draws may repeat. The Set drops repeats, so the result has one to three numbers,
    // as a number set must not hold duplicates.
    generate: () => ({ type: 'numberSet', value: [...new Set([randomNumber(), randomNumber(), randomNumber()])] }),
  },
  {
    label: 'Binary (16 random bytes)',
    // The value is kept as base64 text, the form in which binary cells are held; 16 bytes take 24
    // characters with padding.
    generate: () => ({ type: 'binary', value: bytesToBase64(crypto.getRandomValues(new Uint8Array(16))) }),
  },
];

function words(faker: Faker): string[] {
  // The library returns the words as one text with blanks between them.
  return faker.lorem.words(3).split(' ');
}

function randomNumber(): number {
  // The added 1 makes the largest number reachable: Math.random stays below 1, so the product
  // stays below 100,000 and is rounded down to 0 to 99,999. A draw of 0.5 gives 50,000.
  return Math.floor(Math.random() * (LARGEST_NUMBER + 1));
}

/** Large, and needed only by those who want sample values. */
export async function loadFaker(): Promise<Faker> {
  // The runtime keeps a loaded module, so later calls get the same one without loading it again.
  return (await import('@faker-js/faker/locale/en')).faker;
}
