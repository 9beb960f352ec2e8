/*
 * Tells the user which port is taken and how to go on, under Node's own code `EADDRINUSE`.
 */
import { MCP_HOST } from './mcpEndpoint';

export class McpPortInUseError extends Error {
  override readonly name = 'McpPortInUseError';
  readonly code = 'EADDRINUSE';

  constructor(port: number) {
    super(
      `Port ${port} is already in use on ${MCP_HOST}. Pick another port in Settings → AI → MCP server, or stop the program using it.`,
    );
  }
}
