import type { Item } from '../../../src/shared/values';

/** What an item can hold, with everything that gets lost easily on the way into a file and back. */
export const everyKindOfValue: Item = {
  empty: '',
  text: 'é "quoted"\n',
  digits: '007',
  long: { $number: '12345678901234567890.5' },
  small: -0.25,
  yes: true,
  nothing: null,
  bytes: { $binary: 'AAEC/w==' },
  names: { $set: ['a', 'b'] },
  numbers: { $set: [1, { $number: '98765432109876543210' }] },
  blobs: { $set: [{ $binary: 'AA==' }] },
  list: [1, 'x', [], { deep: null }],
  map: { $map: { $set: ['no set, but a map'] } },
};
