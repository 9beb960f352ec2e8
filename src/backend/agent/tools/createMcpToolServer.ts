import { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import type { McpWriteRecord } from '../../../shared/protocol/agent';
import { batchWriteTool } from './batchWriteTool';
import { catalogTools } from './catalogTools';
import type { McpTool, ToolContext } from './McpTool';
import { McpToolError } from './McpToolError';
import { partiqlTool } from './partiqlTool';
import type { ProfilesSource } from './profilesSource';
import { readTools } from './readTools';
import { registerResources } from './registerResources';
import { reportWritesTo } from './reportWrites';
import { runTool } from './runTool';
import { writeTools } from './writeTools';

export interface McpToolServerOptions {
  source: ProfilesSource;
  /** Asked at every write, so that a change counts at once. */
  allowWrites(): boolean;
  /** Hears of every write that has happened, also of one whose answer came too late for the agent. */
  onWrite?: ((write: McpWriteRecord) => void) | undefined;
  /** For one tool call; a minute by default. */
  requestTimeoutMs?: number | undefined;
  /** Of the items in one result, as characters of JSON; a million by default. */
  maxPayloadBytes?: number | undefined;
}

/** In the order in which agents see them. */
const MCP_TOOLS: readonly McpTool[] = [
  catalogTools.listProfiles,
  catalogTools.listTables,
  catalogTools.describeTable,
  readTools.scan,
  readTools.query,
  readTools.getItem,
  partiqlTool,
  catalogTools.explainQuery,
  writeTools.putItem,
  writeTools.updateItem,
  writeTools.deleteItem,
  batchWriteTool,
];

const ANNOTATIONS = {
  read: { readOnlyHint: true },
  write: { readOnlyHint: false, destructiveHint: true },
  any: { readOnlyHint: false },
};

const INSTRUCTIONS =
  'Read DynamoDB schema and data through the running Sorvanta app using its loaded AWS profiles. Start with list_profiles, then describe_table before querying. Items use Sorvanta\'s lossless JSON: {"$number": "..."} for numbers beyond double precision, {"$set": [...]} for sets, {"$binary": "<base64>"} for binary. Write tools only work when \'Allow writes\' is enabled in Sorvanta settings.';

/** A server for one request. It keeps nothing: all that it knows lies in the profiles and the settings. */
export function createMcpToolServer({
  source,
  allowWrites,
  onWrite,
  requestTimeoutMs = 60_000,
  maxPayloadBytes = 1_000_000,
}: McpToolServerOptions): McpServer {
  const server = new McpServer({ name: 'sorvanta', version: '1.0.0' }, { instructions: INSTRUCTIONS });
  const context: ToolContext = {
    source,
    checkWriteAccess: name => {
      if (allowWrites()) return;
      throw new McpToolError(
        `${name} is disabled: the Sorvanta MCP server is read-only. Enable "Allow writes" in Sorvanta → Settings → AI → MCP server to permit it.`,
      );
    },
    reportWrites: reportWritesTo(onWrite),
    maxPayloadLength: maxPayloadBytes,
  };
  for (const tool of MCP_TOOLS) {
    const { name, title, description, inputs: inputSchema, access } = tool;
    const annotations = ANNOTATIONS[access];
    server.registerTool(name, { title, description, inputSchema, annotations }, input =>
      runTool(tool, input, context, requestTimeoutMs),
    );
  }
  registerResources(server, source, requestTimeoutMs);
  return server;
}
