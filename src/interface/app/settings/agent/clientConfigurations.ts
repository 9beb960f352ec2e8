/**
 * Builds the setup texts for AI tools from one server address and one token. Each entry carries a
 * text ready to paste: a shell command for the first, indented JSON under mcpServers.sorvanta for
 * the others. The token is written in full, so whoever displays text has to mask it first.
 */
export interface ClientConfiguration {
  title: string;
  /** Where the text belongs. */
  file?: string;
  hint: string;
  text: string;
}

/** What a user gives to an AI tool, so that it finds the server. */
export function clientConfigurations(url: string, token: string): ClientConfiguration[] {
  // Shared by all three entries, so that they send the same header value.
  const authorization = `Bearer ${token}`;
  // The parameter name becomes the JSON key through shorthand, so renaming it would rename the
  // server in the clients' files.
  const serversText = (sorvanta: object) => JSON.stringify({ mcpServers: { sorvanta } }, null, 2);
  return [
    {
      title: 'Claude Code',
      hint: 'Run once in a terminal; Claude Code stores the server in its config.',
      text: `claude mcp add --transport http sorvanta ${url} --header "Authorization: ${authorization}"`,
    },
    {
      title: 'Cursor',
      file: '~/.cursor/mcp.json',
      hint: 'Add to the mcpServers object (project .cursor/mcp.json or the global file).',
      text: serversText({ url, headers: { Authorization: authorization } }),
    },
    {
      title: 'Other clients (stdio via mcp-remote)',
      hint: 'For clients that only launch stdio servers (Codex, Windsurf, Claude Desktop...).',
      text: serversText({
        command: 'npx',
        args: ['-y', 'mcp-remote', url, '--header', `Authorization: ${authorization}`],
      }),
    },
  ];
}
