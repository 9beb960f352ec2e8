/** Only programs of this computer reach it. */
export const MCP_HOST = '127.0.0.1';
export const MCP_PATH = '/mcp';

export function mcpUrl(port: number): string {
  return `http://${MCP_HOST}:${port}${MCP_PATH}`;
}
