/** A failure that the tools find themselves. The agent reads its message as it is. */
export class McpToolError extends Error {
  override readonly name = 'McpToolError';
}
