/*
 * Reads items as a page of a scan, as a page of a query, or singly by key. The two page tools find
 * the table and give readPage a callback that adds their own fields to the shared request, so
 * paging and the size cap work alike in both. get_item calls the table directly and has no size
 * cap.
 */
import { z } from 'zod';
import { consumedCapacity } from './consumedCapacity';
import { findTable } from './findTable';
import { defineTool } from './McpTool';
import { readPage } from './readPage';
import { attributeNames, key, keyCondition, optionalText, pageInputs, tableAddress } from './toolInputs';

export const readTools = {
  scan: defineTool({
    name: 'scan',
    title: 'Scan',
    description:
      "Scan a table or index (one page). Returns items in Sorvanta's lossless JSON, LastEvaluatedKey for pagination and consumed capacity. Prefer query when a key condition is possible.",
    access: 'read',
    inputs: {
      ...pageInputs,
      segment: z.int().min(0).optional(),
      totalSegments: z.int().min(1).max(1_000_000).optional(),
    },
    // DynamoDB takes the two segment fields only together and counts segments from 0: with
    // totalSegments 4 they run from 0 to 3. The schema checks each number alone, so a wrong pair
    // is refused by DynamoDB.
    run: (input, context) => {
      const table = findTable(context.source, input);
      const { segment: Segment, totalSegments: TotalSegments } = input;
      return readPage(table, input, context, request => table.scan({ ...request, Segment, TotalSegments }));
    },
  }),
  query: defineTool({
    name: 'query',
    title: 'Query',
    description:
      'Query a table or index with a KeyConditionExpression (one page). Returns items, LastEvaluatedKey and consumed capacity.',
    access: 'read',
    inputs: { ...pageInputs, keyConditionExpression: keyCondition, scanIndexForward: z.boolean().optional() },
    // Without scanIndexForward the field stays undefined, and DynamoDB sorts by ascending sort
    // key.
    run: (input, context) => {
      const table = findTable(context.source, input);
      const { keyConditionExpression: KeyConditionExpression, scanIndexForward: ScanIndexForward } = input;
      return readPage(table, input, context, request =>
        table.query({ ...request, KeyConditionExpression, ScanIndexForward }),
      );
    },
  }),
  getItem: defineTool({
    name: 'get_item',
    title: 'Get item',
    description: 'Read one item by primary key.',
    access: 'read',
    inputs: {
      ...tableAddress,
      key,
      consistentRead: z.boolean().optional(),
      projectionExpression: optionalText,
      expressionAttributeNames: attributeNames,
    },
    run: async (input, { source }) => {
      const table = findTable(source, input);
      // Unless consistentRead is true, DynamoDB may answer with a slightly older state of the
      // item.
      const { Item, ConsumedCapacity } = await table.get({
        TableName: table.getTableName(),
        Key: input.key,
        ConsistentRead: input.consistentRead,
        ProjectionExpression: input.projectionExpression,
        ExpressionAttributeNames: input.expressionAttributeNames,
        ReturnConsumedCapacity: 'TOTAL',
      });
      // JSON leaves out undefined fields, so a missing item is given as null to stay visible, and
      // found says the same outright. A missing item is an answer here, not a failure.
      return {
        item: Item ?? null,
        found: Item !== undefined,
        consumedCapacity: consumedCapacity(ConsumedCapacity),
      };
    },
  }),
};
