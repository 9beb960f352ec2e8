/*
 * Offers the loaded profiles at a fixed address and the schema of each table at an address made
 * from a template. listSchemas builds those addresses and the read handler takes them apart, so
 * encoding and decoding must stay a pair. Both resources answer with indented JSON.
 */
import { type McpServer, ResourceTemplate } from '@modelcontextprotocol/sdk/server/mcp.js';
import { errorMessageOf } from '../../connections/errors/thrownValue';
import { findTable } from './findTable';
import type { ProfilesSource } from './profilesSource';
import { withinTime } from './runTool';

const mimeType = 'application/json';

/** What agents can read without a tool: the profiles, and how each table is built. */
export function registerResources(server: McpServer, source: ProfilesSource, timeoutMs: number): void {
  const contentOf = (uri: URL, record: object) => ({
    contents: [{ uri: uri.href, mimeType, text: JSON.stringify(record, null, 2) }],
  });
  server.registerResource(
    'profiles',
    'sorvanta://profiles',
    { title: 'Loaded profiles', description: 'Profiles, regions and table names loaded in Sorvanta.', mimeType },
    uri => contentOf(uri, { profiles: source.listProfiles() }),
  );
  server.registerResource(
    'table-schema',
    new ResourceTemplate('sorvanta://table/{profile}/{region}/{table}/schema', {
      // Built at each list request, so it follows the profiles as they are loaded.
      list: () => ({ resources: listSchemas(source) }),
    }),
    { title: 'Table schema', description: 'DescribeTable output of one loaded table.', mimeType },
    async (uri, variables) => {
      // A template variable can be one string or a list; flattening covers both and takes the
      // first. A missing one becomes an empty name.
      const part = (name: string) => decodeURIComponent([variables[name]].flat()[0] ?? '');
      const address = { profile: part('profile'), region: part('region'), table: part('table') };
      // Being async, it turns a throw of findTable into a rejection, which the catch below handles
      // like a failed call.
      const describe = async () => findTable(source, address).describeTable();
      try {
        return contentOf(uri, await withinTime('describe_table', timeoutMs, describe));
      } catch (error) {
        // The agent reads the message.
        throw new Error(errorMessageOf(error), { cause: error });
      }
    },
  );
}

function listSchemas(source: ProfilesSource) {
  return source.listProfiles().flatMap(({ name: profile, regions }) =>
    regions.flatMap(({ name: region, tables }) =>
      tables.map(table => {
        // A slash in a name would add a path segment and break the template: team/dev must become
        // team%2Fdev.
        const [profilePart, regionPart, tablePart] = [profile, region, table].map(encodeURIComponent);
        return {
          uri: `sorvanta://table/${profilePart}/${regionPart}/${tablePart}/schema`,
          name: `${profile}/${region}/${table}`,
          mimeType,
        };
      }),
    ),
  );
}
