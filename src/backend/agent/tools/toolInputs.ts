/*
 * Holds the zod pieces from which tools assemble their inputs, from single texts up to whole
 * groups of fields. The groups are plain objects to be spread, not finished schemas, so a larger
 * one builds on a smaller: region, then table, then page. Items and keys are checked only for
 * being an object; the lossless tags inside them are described to the agent but not validated
 * here.
 */
import { z } from 'zod';
import type { Item, LosslessValue } from '../../../shared/values';
import { isRecord } from '../../../shared/values/isRecord';

/*
 * What the tools take. The descriptions are sent to the agents.
 */

const text = (description: string) => z.string().min(1).describe(description);
export const requiredText = z.string().min(1);
/**
 * An empty string passes here, unlike in `requiredText`, so whoever reads the value must be ready
 * for one.
 */
export const optionalText = z.string().optional();

/** Handed on as it is: a copy would lose attributes with names such as "__proto__". */
function itemWith(description: string): z.ZodType<Item> {
  // `z.unknown()` hands back the very object it was given, and `meta` states the type that such a
  // schema cannot tell by itself.
  const schema = z.unknown().refine(isRecord, 'Expected an object').meta({ type: 'object', description });
  return schema as z.ZodType as z.ZodType<Item>;
}

export const losslessValues = z.array(z.unknown() as z.ZodType as z.ZodType<LosslessValue>);

export const regionAddress = {
  profile: text('AWS profile name as loaded in Sorvanta'),
  region: text('Region name, e.g. us-east-1 (or "local" for DynamoDB Local)'),
};
export const tableAddress = { ...regionAddress, table: text('Table name') };

export const limit = z.int().min(1).max(500);

export const attributeNames = z
  .record(z.string(), z.string())
  .optional()
  .describe('ExpressionAttributeNames, e.g. {"#n": "name"}');

const expressionMembers = {
  expressionAttributeNames: attributeNames,
  expressionAttributeValues: itemWith(
    'ExpressionAttributeValues as plain JSON; numbers beyond double precision as {"$number": "..."}, sets as {"$set": [...]}, binary as {"$binary": "<base64>"}',
  ).optional(),
};

/**
 * A missing `limit` becomes 50; 0, 501 and 2.5 are refused.
 */
export const pageInputs = {
  ...tableAddress,
  limit: limit.default(50).describe('Maximum items to evaluate (1-500, default 50)'),
  indexName: optionalText,
  filterExpression: optionalText,
  projectionExpression: optionalText,
  ...expressionMembers,
  exclusiveStartKey: itemWith('LastEvaluatedKey of the previous page').optional(),
  consistentRead: z.boolean().optional(),
};

export const writeConditions = { conditionExpression: optionalText, ...expressionMembers };

export const key = itemWith('Primary key, e.g. {"pk": "USER#1", "sk": "PROFILE"}');
export const item = itemWith(
  'Item as plain JSON (lossless tags: {"$number": "..."}, {"$set": [...]}, {"$binary": "<base64>"})',
);
export const keyCondition = text('e.g. "pk = :pk AND begins_with(sk, :prefix)"');
export const updateExpression = text('e.g. "SET #n = :n, counter = counter + :one"');
