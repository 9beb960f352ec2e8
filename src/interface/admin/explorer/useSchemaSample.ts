import { useState } from 'react';
import type { SchemaSample, SchemaSampleLimit } from '../../../shared/protocol/tableTools';
import { platform } from '../../platform';
import { safeErrorMessage } from '../../platform/safeErrors';

/** Items that are read from the table for the explorer alone. */
export function useSchemaSample(tablePath: string) {
  const [sample, setSample] = useState<SchemaSample>();
  const [isSampling, setSampling] = useState(false);
  const [error, setError] = useState('');

  /** Leaves the last sample in place when there is no new one. Gives whether there is. */
  async function take(limit: SchemaSampleLimit): Promise<boolean> {
    setSampling(true);
    setError('');
    try {
      const reply = await platform.channelClient.invoke('SCHEMA_SAMPLE_REQUEST', { tablePath, limit });
      if (reply?.error || !reply) throw new Error(reply?.error ?? 'No sampling response received.');
      setSample(reply);
      return true;
    } catch (failure) {
      setError(safeErrorMessage(failure));
      return false;
    } finally {
      setSampling(false);
    }
  }
  return { sample, isSampling, error, take, drop: () => setSample(undefined) };
}
