import type { McpWriteRecord } from '../../../shared/protocol/agent';
import { logger } from '../../logging/logger';

type WithoutId<Write> = Write extends unknown ? Omit<Write, 'id' | 'at'> : never;
export type ReportedWrite = WithoutId<McpWriteRecord>;

let lastNumber = 0;

/** Also names a batch. */
export function nextWriteId(): string {
  lastNumber += 1;
  return `mcp-${Date.now().toString(36)}-${lastNumber.toString(36)}`;
}

/** Hands on each write that has happened. A listener that fails must not make the write look failed. */
export function reportWritesTo(onWrite?: (write: McpWriteRecord) => void): (write: ReportedWrite) => void {
  return write => {
    try {
      onWrite?.({ ...write, id: nextWriteId(), at: Date.now() });
    } catch (error) {
      logger.warn('[mcp] write listener failed', error);
    }
  };
}
