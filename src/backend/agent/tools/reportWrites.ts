import type { McpWriteRecord } from '../../../shared/protocol/agent';
import { logger } from '../../logging/logger';
import { writeOutcomeOf } from '../../tables/items/writeOutcome';
import { journalAgentWrites } from './journalAgentWrites';

type WithoutId<Write> = Write extends unknown ? Omit<Write, 'id' | 'at'> : never;
export type ReportedWrite = WithoutId<McpWriteRecord>;

/** Sends a write. When its answer gets lost, the write is reported all the same, as one that may have happened. */
export async function sendWrite<Result>(
  send: () => Promise<Result>,
  reportLost: (lost: { isUnanswered: true }) => void,
): Promise<Result> {
  try {
    return await send();
  } catch (failure) {
    if (writeOutcomeOf(failure) === 'unknown') reportLost({ isUnanswered: true });
    throw failure;
  }
}

let lastNumber = 0;

/** Also names a batch. */
export function nextWriteId(): string {
  lastNumber += 1;
  return `mcp-${Date.now().toString(36)}-${lastNumber.toString(36)}`;
}

/** Hands on each write that has happened. A listener that fails must not make the write look failed. */
export function reportWritesTo(onWrite?: (write: McpWriteRecord) => void): (...writes: ReportedWrite[]) => void {
  return (...reported) => {
    const writes = reported.map(write => ({ ...write, id: nextWriteId(), at: Date.now() }));
    journalAgentWrites(writes);
    for (const write of writes) {
      try {
        onWrite?.(write);
      } catch (error) {
        logger.warn('[mcp] write listener failed', error);
      }
    }
  };
}
