import type { McpServerStatus } from '../../../../shared/protocol/agent';
import { isUserPort } from '../../../../shared/text/ports';

/** Undefined for anything but the digits of a port that the server can have. */
export function parseMcpPort(text: string): number | undefined {
  const port = /^\d+$/.test(text.trim()) ? Number(text) : 0;
  return isUserPort(port) ? port : undefined;
}

/** Enough of the token to tell it from another one. */
export function maskToken(token: string): string {
  return token.length <= 8 ? '•'.repeat(token.length) : `${token.slice(0, 4)}…${token.slice(-4)}`;
}

export function describeStatus(status: McpServerStatus | undefined): string {
  switch (status?.state) {
    case undefined:
      return 'Checking…';
    case 'running':
      return `Running at ${status.url} (${status.allowWrites ? 'writes allowed' : 'read-only'})`;
    case 'error':
      return `Error: ${status.error || 'the server could not start'}`;
    case 'stopped':
      return status.enabled ? 'Stopped' : 'Stopped: enable the server to let AI tools connect';
  }
}
