/*
 * Answers questions about the loaded profiles and tables without reading items. The two lists come
 * straight from the source, while describe_table asks the table itself. explain_query joins the
 * table's description with the agent's expressions and sends no query.
 */
import { describedTable } from '../../connections/table/describedTable';
import { explainQuery } from '../explain/explainQuery';
import { findProfile, findRegion, findTable } from './findTable';
import { defineTool } from './McpTool';
import { attributeNames, optionalText, regionAddress, tableAddress } from './toolInputs';

/** What there is, without its items. */
export const catalogTools = {
  listProfiles: defineTool({
    name: 'list_profiles',
    title: 'List profiles',
    description: 'AWS profiles currently loaded in Sorvanta with their regions and the table names of each region.',
    access: 'read',
    inputs: {},
    run: (_input, { source }) => ({ profiles: source.listProfiles() }),
  }),
  listTables: defineTool({
    name: 'list_tables',
    title: 'List tables',
    description: 'Table names of one profile, in one region or in every loaded region.',
    access: 'read',
    inputs: {
      profile: regionAddress.profile,
      region: optionalText.describe('Omit to list every loaded region'),
    },
    // A failed region is treated in two ways. Asked for by name, it makes findRegion throw; in the
    // list of all regions its error stands beside its tables, so one failure does not hide the
    // other regions. An empty region counts as omitted.
    run: ({ profile, region }, { source }) => {
      if (region) return { profile, region, tables: findRegion(source, profile, region).tables };
      const { regions } = findProfile(source, profile);
      return { profile, regions: regions.map(({ name, tables, error }) => ({ region: name, tables, error })) };
    },
  }),
  describeTable: defineTool({
    name: 'describe_table',
    title: 'Describe table',
    description: 'DescribeTable output: key schema, attribute definitions, indexes, capacity, item count, size, TTL.',
    access: 'read',
    inputs: tableAddress,
    // An address that names nothing loaded throws in findTable, before the table is called.
    run: (address, { source }) => findTable(source, address).describeTable(),
  }),
  explainQuery: defineTool({
    name: 'explain_query',
    title: 'Explain query',
    description:
      "Without running anything: which index a KeyConditionExpression would use, whether it becomes a Query or a full Scan, and a rough cost note based on the table's size.",
    access: 'read',
    inputs: {
      ...tableAddress,
      keyConditionExpression: optionalText,
      filterExpression: optionalText,
      expressionAttributeNames: attributeNames,
      indexName: optionalText,
    },
    // explainQuery gets the description and the request but no table, so it has nothing to run the
    // expressions with.
    run: async (request, { source }) => explainQuery(await describedTable(findTable(source, request)), request),
  }),
};
