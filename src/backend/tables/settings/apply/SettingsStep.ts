import type { SettingsApplyOptions } from './SettingsApplyOptions';

/** One running operation of a save. */
export interface SettingsStep {
  options: SettingsApplyOptions;
  /** Since the operation began. */
  elapsedMs: () => number;
  /** Tells how it stands. `attempt` is the number of the status read, 0 before the first. */
  report: (attempt: number, detail?: string) => void;
}
