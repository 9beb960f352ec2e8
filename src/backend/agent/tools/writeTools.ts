/*
 * Defines the agent's tools for putting, updating and deleting one item. Each `run` turns its
 * input into request members and passes them, with the table method to call, to `writeItem`. That
 * checks access, finds the table and its key names, builds the full request, sends it and reports
 * the outcome, so the order of these steps is kept in one place.
 */
import type { McpItemWrite } from '../../../shared/protocol/agent';
import type { ExpressionMembers, ItemWriteOutput } from '../../../shared/protocol/tables';
import { tablePathOf } from '../../../shared/text/tablePath';
import type { Item } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { withConflictItemReturn, withOldItemReturn } from '../../connections/table/returnedItems';
import { readKeyNames } from '../../tables/items/itemKeys';
import { findTable, type TableAddress } from './findTable';
import { defineTool, type ToolContext } from './McpTool';
import { type ReportedWrite, sendWrite } from './reportWrites';
import { item, key, tableAddress, updateExpression, writeConditions } from './toolInputs';

/** Each changes one item. */
export const writeTools = {
  putItem: defineTool({
    name: 'put_item',
    title: 'Put item',
    description:
      "Write (create or replace) one item. Requires 'Allow writes' in Sorvanta settings. Returns the previous image when the item existed.",
    access: 'write',
    inputs: { ...tableAddress, item, ...writeConditions },
    run: async (input, context) => {
      const write = { tool: 'put_item', operationType: 'PUT', address: input } as const;
      return writeItem(context, write, { Item: input.item, ...conditionsOf(input) }, (table, request) =>
        table.put(request),
      );
    },
  }),
  updateItem: defineTool({
    name: 'update_item',
    title: 'Update item',
    description: "Apply an UpdateExpression to one item. Requires 'Allow writes'. Returns the previous image.",
    access: 'write',
    inputs: { ...tableAddress, key, updateExpression, ...writeConditions },
    run: async (input, context) => {
      const write = { tool: 'update_item', operationType: 'UPDATE', address: input } as const;
      const request = { Key: input.key, UpdateExpression: input.updateExpression, ...conditionsOf(input) };
      return writeItem(context, write, request, (table, sent) => table.update(sent));
    },
  }),
  deleteItem: defineTool({
    name: 'delete_item',
    title: 'Delete item',
    description: "Delete one item by primary key. Requires 'Allow writes'. Returns the deleted image.",
    access: 'write',
    inputs: { ...tableAddress, key, ...writeConditions },
    run: async (input, context) => {
      const write = { tool: 'delete_item', operationType: 'DELETE', address: input } as const;
      const { ok, previous } = await writeItem(
        context,
        write,
        { Key: input.key, ...conditionsOf(input) },
        (table, sent) => table.delete(sent),
      );
      // Deleting an item that is not there can still give `ok: true`; `existed` is then false
      // because no old attributes came back.
      return { ok, existed: previous !== null, previous };
    },
  }),
};

interface ConditionInput {
  conditionExpression?: string | undefined;
  expressionAttributeNames?: Record<string, string> | undefined;
  expressionAttributeValues?: Item | undefined;
}

/** Only what was given: the request also goes into the item history. */
function conditionsOf(input: ConditionInput): ExpressionMembers {
  // Tested for truth, so an empty condition string is dropped just like a missing one, while an
  // empty object `{}` is kept and sent.
  const { conditionExpression, expressionAttributeNames, expressionAttributeValues } = input;
  return {
    ...(conditionExpression && { ConditionExpression: conditionExpression }),
    ...(expressionAttributeNames && { ExpressionAttributeNames: expressionAttributeNames }),
    ...(expressionAttributeValues && { ExpressionAttributeValues: expressionAttributeValues }),
  };
}

interface ItemWrite {
  tool: McpItemWrite['tool'];
  operationType: McpItemWrite['operationType'];
  address: TableAddress;
}

/**
 * Sends one write and reports it. `members` holds what differs between the tools, and `send` gets
 * the same request object that the report carries as `params`, so the report shows what was sent.
 */
async function writeItem<Request extends object>(
  context: ToolContext,
  { tool, operationType, address }: ItemWrite,
  members: Request,
  send: (table: DynamoTable, request: Request & { TableName: string }) => Promise<ItemWriteOutput>,
) {
  // The return value is not used: a refusal has to come as an exception, and here it comes before
  // the table is looked up.
  context.checkWriteAccess(tool);
  const table = findTable(context.source, address);
  const keyNames = await readKeyNames(table);
  const request = withOldItemReturn(
    operationType,
    withConflictItemReturn(operationType, { TableName: table.getTableName(), ...members }),
  );
  // Asked again because `readKeyNames` was awaited and permission may have been withdrawn
  // meanwhile. Nothing is awaited between this check and `sendWrite`.
  context.checkWriteAccess(tool);
  const write = {
    tool,
    tablePath: tablePathOf({ profileName: address.profile, region: address.region, tableName: address.table }),
    operationType,
    keyNames,
    params: request,
  };
  const report = (answer: object) => context.reportWrites({ ...write, ...answer } as unknown as ReportedWrite);
  // The callback reports with an empty `result`, as there is no answer to show. When `sendWrite`
  // throws, the report of a success below is skipped.
  const result = await sendWrite(
    () => send(table, request),
    lost => report({ ...lost, result: {} }),
  );
  report({ result });
  // Null instead of undefined keeps `previous` visible once the record is turned into JSON, which
  // would drop an undefined field.
  return { ok: true, previous: result.Attributes ?? null };
}
