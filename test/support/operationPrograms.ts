import type { Item } from '../../src/shared/values';

/** A way to write values into the program of an operation, and the values that it stands for. */
export interface WrittenValues {
  form: string;
  /** The members of an item, as they stand in the program. */
  written: string;
  values: Item;
}

/**
 * Every form in which the Operation Builder writes values. The page must write no others, and the backend must read all
 * of these: it never runs the program.
 */
export const WRITTEN_VALUES: readonly WrittenValues[] = [
  {
    form: 'plain values',
    written: `text: "a \\"b\\" \\u0001", count: -12.5, huge: 1e+21, isNew: true, none: null`,
    values: {
      text: 'a "b" \u0001',
      count: -12.5,
      huge: { $number: '1000000000000000000000' },
      isNew: true,
      none: null,
    },
  },
  {
    form: 'lists and maps, whatever they look like',
    written: `list: [\n  1,\n  []\n], map: {\n  "first name": {}\n}, odd: {\n  $number: "5"\n}`,
    values: { list: [1, []], map: { 'first name': {} }, odd: { $map: { $number: '5' } } },
  },
  {
    form: 'an attribute that would be the parent of its object',
    written: '["__proto__"]: "kept"',
    values: { ['__proto__']: 'kept' },
  },
  { form: 'binary values', written: 'photo: Buffer.from("AAEC", "base64")', values: { photo: { $binary: 'AAEC' } } },
  {
    form: 'numbers with all their digits',
    written: 'long: DynamoDB.Converter.output({ N: "12345678901234567890" }, { wrapNumbers: true })',
    values: { long: { $number: '12345678901234567890' } },
  },
  { form: 'typed numbers', written: 'count: Number("7")', values: { count: 7 } },
  {
    form: 'sets',
    written: 'tags: dynamoDB.createSet(["a", "b"]), sizes: dynamoDB.createSet([1, 2.5])',
    values: { tags: { $set: ['a', 'b'] }, sizes: { $set: [1, 2.5] } },
  },
];

/** A program as the Operation Builder writes it around the request. */
export function operationProgram(method: 'update' | 'delete' | 'put', params: string): string {
  return `/**
 * Make sure you have "aws-sdk" dependency installed.
 */
const { DynamoDB } = require("aws-sdk");
const dynamoDB = new DynamoDB.DocumentClient({ region: "us-east-1" });

const params = ${params};

dynamoDB
  .${method}(params)
  .promise()
  .then(data => {
    // Operation Succeeded

    console.log("Output: ", data.Attributes);
  })
  .catch(error => {
    // Something went wrong, implement error handling here

    console.error(error);
  });
`;
}
