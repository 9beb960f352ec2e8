/*
 * Runs one PartiQL statement through the client of a loaded table. Every kind but a select needs
 * write access and is reported, either after its answer or when that answer got lost. A select
 * takes the same path through sendWrite, but its report does nothing. The returned items are then
 * cut to the payload size.
 */
import { partiqlStatementKind, partiqlTarget, stripStatementComments } from '../../../shared/text/partiql';
import { tablePathOf } from '../../../shared/text/tablePath';
import { encodeAttributeValue, itemFromAttributeValues } from '../../../shared/values';
import { capItemsBySize } from './capItemsBySize';
import { consumedCapacity } from './consumedCapacity';
import { findRegion } from './findTable';
import { defineTool } from './McpTool';
import { McpToolError } from './McpToolError';
import { sendWrite } from './reportWrites';
import { limit, losslessValues, optionalText, regionAddress, requiredText } from './toolInputs';

export const partiqlTool = defineTool({
  name: 'partiql',
  title: 'PartiQL',
  description:
    'Run one PartiQL statement in a region. SELECT only unless writes are allowed in Sorvanta settings. Quote table names: SELECT * FROM "Users" WHERE pk = ?',
  access: 'any',
  inputs: {
    ...regionAddress,
    statement: requiredText,
    parameters: losslessValues.optional().describe('Positional ? parameters (lossless JSON values)'),
    nextToken: optionalText,
    limit: limit.optional(),
  },
  run: async ({ profile, region, statement, parameters, nextToken, limit: Limit }, context) => {
    const { source, maxPayloadLength } = context;
    const { tables } = findRegion(source, profile, region);
    const kind = partiqlStatementKind(statement);
    const isRead = kind === 'select';
    if (!isRead) context.checkWriteAccess(`partiql ${kind.toUpperCase()}`);

    // The statement may name a table that is not loaded, or none that can be found. The first
    // table of the region then lends its client, while the report keeps the statement's own table
    // name if there is one.
    const target = partiqlTarget(statement)?.tableName;
    // Any table of the region has a client for it.
    const clientName = tables.find(name => name === target) ?? tables[0];
    const client = clientName === undefined ? undefined : source.getTable(profile, region, clientName);
    if (!client || !clientName) {
      throw new McpToolError(
        `No table is loaded in ${profile}/${region}, so there is no client to run the statement with.`,
      );
    }
    // Runs at most once for a statement: sendWrite calls it with the mark when the answer is lost
    // and then throws, so the plain call further down is not reached.
    const report = (lost?: { isUnanswered: true }) => {
      if (isRead) return;
      context.reportWrites({
        tool: 'partiql',
        tablePath: tablePathOf({ profileName: profile, region, tableName: target ?? clientName }),
        operationType: 'PARTIQL',
        keyNames: [],
        params: { Statement: statement },
        statement,
        ...lost,
      });
    };
    // For an empty or absent parameter list the spread gets 0 or undefined and adds no field.
    const request = {
      // Without comments, a read stays one for everybody, whatever ends a comment for AWS.
      Statement: isRead ? stripStatementComments(statement) : statement,
      // An empty list is refused.
      ...(parameters?.length && { Parameters: parameters.map(value => encodeAttributeValue(value)) }),
      NextToken: nextToken,
      Limit,
      ReturnConsumedCapacity: 'TOTAL',
    } as const;
    const { Items = [], NextToken, ConsumedCapacity } = await sendWrite(() => client.sql(request), report);
    report();
    // The token belongs to the whole page. If 100 items came and 40 fit, it leads on after item
    // 100, so items 41 to 100 can only be had by repeating the statement. In that case count is
    // still 100.
    const advice = NextToken
      ? 'The next page starts after them: to get them, repeat the statement with a smaller limit.'
      : 'To get them, repeat the statement with a smaller limit.';
    return {
      kind,
      ...capItemsBySize(Items.map(itemFromAttributeValues), maxPayloadLength, advice),
      count: Items.length,
      nextToken: NextToken,
      consumedCapacity: consumedCapacity(ConsumedCapacity),
    };
  },
});
