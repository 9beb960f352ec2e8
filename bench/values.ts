// Converts items to DynamoDB's typed form and back, against the AWS SDK's own conversion.
import { deepStrictEqual, notDeepStrictEqual } from 'node:assert';
import { marshall, unmarshall } from '@aws-sdk/util-dynamodb';
import { type AttributeMap, itemFromAttributeValues, itemToAttributeValues } from '../src/shared/values';
import { compare, conclude } from './harness';

/**
 * Times the program's conversion of items to typed attributes and back against `marshall` and
 * `unmarshall`. Before any timing, two assertions show that the program keeps a long number exact
 * where the SDK does not. All input is built beforehand, so the timed loops only convert, and both
 * decoders read the same stored items.
 */
const ITEMS = 100_000;

/**
 * Varies the values by `index`: 7 gives a total of 554.33, the status PAID and `paid` false. Only
 * `tags` comes from the caller, because the two converters take sets in different forms.
 */
function order(index: number, tags: unknown) {
  return {
    pk: `CUSTOMER#${index % 5000}`,
    sk: `ORDER#${index}`,
    createdAt: 1_700_000_000_000 + index * 977,
    total: (index * 7919) / 100,
    quantity: index % 50,
    status: ['OPEN', 'PAID', 'SENT'][index % 3],
    paid: index % 2 === 0,
    coupon: null,
    note: 'Leave the parcel with the neighbour, please, and ring the bell twice.',
    address: { street: 'Long Road', number: index % 200, city: 'Springfield', location: { lat: 48.137, lon: 11.575 } },
    lines: [
      { sku: `SKU-${index % 999}`, price: 12.5, count: 2 },
      { sku: `SKU-${index % 777}`, price: 3.25, count: index % 9 },
    ],
    tags,
  };
}

/**
 * It has 38 significant digits, far more than a JavaScript number can hold.
 */
const LONG_NUMBER = '1234567890.1234567890123456789012345678';
const exact = { N: LONG_NUMBER };
deepStrictEqual(itemToAttributeValues(itemFromAttributeValues({ exact })), { exact });
notDeepStrictEqual(marshall(unmarshall({ exact })), { exact });

const ours = Array.from({ length: ITEMS }, (_, index) => order(index, { $set: ['new', 'gift', 'fragile'] }));
const sdks = Array.from({ length: ITEMS }, (_, index) => order(index, new Set(['new', 'gift', 'fragile'])));
// As they come from the network: written and read as JSON.
const stored: AttributeMap[] = ours.map(item => JSON.parse(JSON.stringify(itemToAttributeValues(item))));

/** `encode` or `decode` measures just that half. */
const half = process.argv[2];
const ratio = await compare({
  ours: () => {
    // Without an argument both conditions hold, and the time covers both directions.
    if (half !== 'decode') for (const item of ours) itemToAttributeValues(item);
    if (half !== 'encode') for (const attributes of stored) itemFromAttributeValues(attributes);
  },
  reference: () => {
    if (half !== 'decode') for (const item of sdks) marshall(item);
    if (half !== 'encode') for (const attributes of stored) unmarshall(attributes);
  },
});
conclude({ name: 'values', ratio, limit: 1 });
