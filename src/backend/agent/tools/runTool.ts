import type { CallToolResult } from '@modelcontextprotocol/sdk/types.js';
import { readMember } from '../../../shared/text/causes';
import { partiqlStatementKind } from '../../../shared/text/partiql';
import { withTimeout } from '../../connections/withTimeout';
import { logger } from '../../logging/logger';
import { runningSaves } from '../../tables/items/itemOperationHandlers';
import { writeOutcomeOf } from '../../tables/items/writeOutcome';
import type { McpTool, ToolContext } from './McpTool';
import { McpToolError } from './McpToolError';
import { toolErrorText } from './toolErrorText';

const WRITE_WARNING = ' The write may have happened all the same: read the item before you retry.';

/** Runs a tool and gives the agent its record, or what went wrong. Never fails. */
export async function runTool(
  tool: McpTool,
  input: Parameters<McpTool['run']>[0],
  context: ToolContext,
  timeoutMs: number,
): Promise<CallToolResult> {
  const { name } = tool;
  const mayWrite = isWrite(tool, input);
  try {
    const run = async () => tool.run(input, context);
    // The program does not end before a write is answered.
    const work = mayWrite ? () => runningSaves.run(run) : run;
    const result = await withinTime(name, timeoutMs, work, mayWrite);
    return { content: [{ type: 'text', text: JSON.stringify(result, null, 2) }] };
  } catch (error) {
    const isOpen = mayWrite && writeOutcomeOf(error) === 'unknown';
    const text = `${toolErrorText(error)}${isOpen ? WRITE_WARNING : ''}`;
    logger.warn(`[mcp] ${name} failed`, text);
    return { isError: true, content: [{ type: 'text', text }] };
  }
}

function isWrite({ access }: McpTool, input: object): boolean {
  return access === 'any'
    ? partiqlStatementKind(String(readMember(input, 'statement'))) !== 'select'
    : access === 'write';
}

/** Fails when the work takes too long. It goes on all the same, and nobody hears of its outcome. */
export function withinTime<Result>(
  name: string,
  timeoutMs: number,
  work: () => Promise<Result>,
  mayWrite = false,
): Promise<Result> {
  const limit = `${name} timed out after ${Math.round(timeoutMs / 1000)}s.`;
  const advice = 'Narrow the request (smaller limit, key condition) and retry.';
  const failure = new McpToolError(`${limit} ${advice}${mayWrite ? WRITE_WARNING : ''}`);
  return withTimeout(timeoutMs, work(), failure);
}
