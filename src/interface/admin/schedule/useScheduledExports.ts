import { useEffect, useEffectEvent, useState } from 'react';
import type { ScheduledExportsRequest, ScheduledExportView } from '../../../shared/protocol/transfer';
import { platform } from '../../platform';
import { safeErrorMessage } from '../../platform/safeErrors';
import { useIpcListener } from '../../utils/useIpcListener';

export interface ScheduledExports {
  /** Undefined until the first answer. */
  schedules: readonly ScheduledExportView[] | undefined;
  /** Gives what went wrong, if anything did. */
  request: (request: ScheduledExportsRequest) => Promise<string | undefined>;
  /** Why the list or the last action on one of its rows failed. */
  error: string | undefined;
  /** Schedules with an action under way. */
  busyIds: ReadonlySet<string>;
  /** Does something with one schedule of the list. */
  act: (request: Extract<ScheduledExportsRequest, { id: string }>) => Promise<void>;
}

/** The schedules as the backend keeps them, whoever changes them. */
export function useScheduledExports(): ScheduledExports {
  const [schedules, setSchedules] = useState<readonly ScheduledExportView[]>();
  const [error, setError] = useState<string>();
  const [busyIds, setBusyIds] = useState<ReadonlySet<string>>(new Set());
  useIpcListener('SCHEDULED_EXPORTS_CHANGED', change => setSchedules(change.schedules));

  async function request(action: ScheduledExportsRequest): Promise<string | undefined> {
    try {
      const reply = await platform.channelClient.invoke('SCHEDULED_EXPORTS_REQUEST', action);
      setSchedules(reply.schedules);
      return reply.error;
    } catch (failure) {
      setSchedules(known => known ?? []);
      return safeErrorMessage(failure);
    }
  }

  async function act(action: Extract<ScheduledExportsRequest, { id: string }>): Promise<void> {
    const { id } = action;
    setBusyIds(ids => new Set(ids).add(id));
    setError(undefined);
    const problem = await request(action);
    if (problem) setError(problem);
    setBusyIds(ids => new Set([...ids].filter(other => other !== id)));
  }

  const readList = useEffectEvent(async () => setError(await request({ action: 'list' })));
  useEffect(() => void readList(), []);
  return { schedules, request, error, busyIds, act };
}
