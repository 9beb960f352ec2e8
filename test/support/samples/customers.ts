/*
 * Makes the customers table: 240 customers computed once, when the module loads. Names follow from
 * the index, while the other details come from a seeded generator, so each run gives the same
 * list. The orders draw their customers from it, so a change in its length also changes the
 * orders.
 */
import { NumberValue } from '@aws-sdk/lib-dynamodb';
import { SampleRandom } from './SampleRandom';
import { defineTable, type SampleTable } from './SampleTable';

const FIRST_NAMES =
  'Amara Mateo Ingrid Kenji Sofia Luca Zainab Oliver Priya Tomás Freya Noah Leila Hugo Mei Anton Chloé Samuel Yara Emil'.split(
    ' ',
  );
const LAST_NAMES =
  'Okafor Silva Lindqvist Tanaka Moreau Rossi Haddad Bennett Sharma Novák Jensen Weber Farouk Dubois Chen Petrov Murphy Costa'.split(
    ' ',
  );
const PLACES = [
  { country: 'DE', city: 'Hamburg', street: 'Lange Reihe', postcode: '20099', areaCode: '+49 40' },
  { country: 'FR', city: 'Lyon', street: 'Rue Mercière', postcode: '69002', areaCode: '+33 4 72' },
  { country: 'SE', city: 'Malmö', street: 'Södra Förstadsgatan', postcode: '211 43', areaCode: '+46 40' },
  { country: 'JP', city: '京都市', street: '烏丸通', postcode: '604-8152', areaCode: '+81 75' },
  { country: 'BR', city: 'Curitiba', street: 'Rua XV de Novembro', postcode: '80020-310', areaCode: '+55 41' },
  { country: 'US', city: 'Portland', street: 'NW 23rd Avenue', postcode: '97210', areaCode: '+1 503' },
  { country: 'IE', city: 'Galway', street: 'Shop Street', postcode: 'H91 C1KT', areaCode: '+353 91' },
];
const INTERESTS = ['coffee', 'ceramics', 'travel', 'stationery', 'kitchen', 'garden'];

export interface SampleCustomer extends Record<string, unknown> {
  customerId: string;
  joinedAt: string;
}

/**
 * Each draw moves the generator on. A new, removed or reordered draw below therefore changes the
 * values that come after it, also for later customers.
 */
const random = new SampleRandom(11);

export const CUSTOMERS: SampleCustomer[] = Array.from({ length: 240 }, (_, index) => {
  // Visits every pair of names once, in mixed order.
  const pair = (index * 131) % (FIRST_NAMES.length * LAST_NAMES.length);
  // The 20 first and 18 last names make 360 pairs, and 131 shares no factor with 360, so 240
  // indexes give 240 different pairs. Index 1 gives pair 131: first name 131 % 20 = 11, last name
  // floor(131 / 20) = 6, both counted from 0.
  const firstName = FIRST_NAMES[pair % FIRST_NAMES.length];
  const lastName = LAST_NAMES[Math.floor(pair / FIRST_NAMES.length)];
  // Street and area code are taken out because they are stored differently: the street gets a
  // house number, and the area code appears only within a phone number.
  const { street, areaCode, ...place } = random.pick(PLACES);
  return {
    customerId: `C-${1001 + index}`,
    name: `${firstName} ${lastName}`,
    email: `${firstName}.${lastName}@example.com`
      .normalize('NFD')
      .replace(/[^\w.@]/g, '')
      .toLowerCase(),
    joinedAt: random.time('2023-01-09', '2025-11-30').toISOString(),
    loyaltyPoints: random.integer(0, 4200),
    isSubscribed: random.chance(60),
    address: { ...place, street: `${street} ${random.integer(1, 180)}` },
    ...(random.chance(70) && { interests: new Set(random.some(INTERESTS, random.integer(1, 4))) }),
    ...(random.chance(25) && { phone: `${areaCode} 555 0${random.integer(100, 199)}` }),
    // More digits than a number of JavaScript can hold.
    ...(random.chance(15) && { ledgerNumber: NumberValue.from(`98765432109876${random.integer(100_000, 999_999)}`) }),
    ...(random.chance(5) && { deactivatedAt: null }),
  };
});

export const customersTable: SampleTable = {
  definition: defineTable('customers', { customerId: 'S' }, { 'by-email': { email: 'S' } }),
  items: CUSTOMERS,
};
