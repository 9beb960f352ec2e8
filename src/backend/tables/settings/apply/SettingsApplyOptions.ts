import { setTimeout as wait } from 'node:timers/promises';
import type { TableSettingsProgress } from '../../../../shared/protocol/tableSettings';

export interface SettingsApplyOptions {
  maxPollAttempts: number;
  pollIntervalMs: number;
  /** Building an index or copying a table to another region takes much longer than the rest. */
  indexMaxPollAttempts: number;
  indexPollIntervalMs: number;
  sleep: (milliseconds: number) => Promise<unknown>;
  now: () => number;
  onProgress?: ((progress: TableSettingsProgress) => void) | undefined;
}

/** About two minutes for a setting, and an hour for an index or a replica. */
export const DEFAULT_APPLY_OPTIONS: SettingsApplyOptions = {
  maxPollAttempts: 60,
  pollIntervalMs: 2_000,
  indexMaxPollAttempts: 720,
  indexPollIntervalMs: 5_000,
  sleep: wait,
  now: Date.now,
};
