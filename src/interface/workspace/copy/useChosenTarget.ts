/*
 * Keeps the table that was picked for a copy and reads its key schema over the channel. A choice
 * shows as being read at once and then becomes ready or failed; onRead gets the schema just before
 * that. Answers to earlier choices are dropped.
 */
import { useRef, useState } from 'react';
import type { CopyTargetSchema } from '../../../shared/protocol/tableTools';
import { platform } from '../../platform';
import { safeErrorMessage } from '../../platform/safeErrors';
import type { CopyTarget } from './copyTargets';

export type ChosenTarget = { table: CopyTarget } & (
  | { status: 'reading' }
  | { status: 'failed'; error: string }
  | { status: 'ready'; schema: CopyTargetSchema }
);

const UNREADABLE = "Could not read the target table's key schema.";

/** The table to copy into, and its key as soon as it is known. */
export function useChosenTarget(onRead: (schema: CopyTargetSchema) => void) {
  const [target, setTarget] = useState<ChosenTarget>();
  const latest = useRef<CopyTarget>(undefined);

  async function choose(table: CopyTarget): Promise<void> {
    // A ref, because after the await this call must see the newest choice, not the state it was
    // rendered with. Tables are compared by identity.
    latest.current = table;
    setTarget({ table, status: 'reading' });
    const answer = await readSchema(table.tablePath);
    // The user has chosen another one since.
    if (latest.current !== table) return;
    if (answer.schema) onRead(answer.schema);
    setTarget(
      answer.schema ? { table, status: 'ready', schema: answer.schema } : { table, status: 'failed', ...answer },
    );
  }
  return { target, choose };
}

/**
 * Turns a rejected call into an error text, so that the state does not stay at reading.
 */
async function readSchema(
  targetTablePath: string,
): Promise<{ schema: CopyTargetSchema } | { schema?: undefined; error: string }> {
  try {
    const reply = await platform.channelClient.invoke('COPY_ITEMS_REQUEST', {
      action: 'describeTable',
      targetTablePath,
    });
    if ('schema' in reply) return reply;
    return { error: reply.error?.message ?? UNREADABLE };
  } catch (failure) {
    return { error: safeErrorMessage(failure, UNREADABLE) };
  }
}
