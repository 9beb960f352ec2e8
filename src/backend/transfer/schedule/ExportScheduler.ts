/*
 * Runs exports at their times: a timer ticks every 30 seconds, and each tick runs the schedules
 * whose next time has come, side by side but never two runs of one schedule. The list lives in
 * `StoredSchedules`, which reports its changes back through `onChange`. Whoever lists, changes or
 * runs schedules waits for the stored list first. Disposing is final: it stops the timer, aborts
 * what is running and keeps later ticks from starting anything.
 */
import { randomUUID } from 'node:crypto';
import { constants } from 'node:fs';
import { access, mkdir } from 'node:fs/promises';
import type {
  ScheduledExport,
  ScheduledExportRun,
  ScheduledExportsChange,
  ScheduledExportView,
} from '../../../shared/protocol/transfer';
import type { KeyValueStore } from '../../connections/settings/openKeyValueStore';
import { logger } from '../../logging/logger';
import { nextScheduledRun } from './nextScheduledRun';
import { type RunExport, runScheduledExport } from './runScheduledExport';
import { ScheduledExportValidationError } from './ScheduledExportValidationError';
import { StoredSchedules } from './StoredSchedules';
import { validateSchedule } from './validateSchedule';

const TICK_INTERVAL_MS = 30_000;
const MOST_SCHEDULES = 200;

export interface ExportSchedulerOptions {
  store: Pick<KeyValueStore, 'getItem' | 'setItem'>;
  runExport: RunExport;
  onChange: (change: ScheduledExportsChange) => void;
  /** In milliseconds. */
  now?: () => number;
}

/** Runs each scheduled export when it is due, also when its time has passed without the program. */
export class ExportScheduler {
  readonly #options: Required<ExportSchedulerOptions>;
  readonly #schedules: StoredSchedules;
  /**
   * By schedule id. An entry keeps a second run out from before the first record is stored until
   * the export has ended.
   */
  readonly #running = new Map<string, AbortController>();
  readonly #life = new AbortController();
  #timer: NodeJS.Timeout | undefined;

  constructor(options: ExportSchedulerOptions) {
    this.#options = { now: Date.now, ...options };
    this.#schedules = new StoredSchedules(options.store, changedId =>
      options.onChange({ schedules: this.#views(), changedId }),
    );
  }

  /** Fires when the scheduler is disposed. */
  get signal(): AbortSignal {
    return this.#life.signal;
  }

  load(): Promise<void> {
    return this.#schedules.load();
  }

  /** Stops what is running and goes on with what is stored now. */
  async reload(): Promise<void> {
    this.#stopRunning();
    await this.#schedules.reload();
  }

  /** Runs at once what was missed, and from then on what is due. */
  start(): void {
    if (this.#timer || this.signal.aborted) return;
    const tick = () => void this.tick().catch(failure => logger.error('Scheduled export tick failed', failure));
    // The timer does not keep the process alive. It fires first after a whole interval, hence the
    // extra tick below.
    this.#timer = setInterval(tick, TICK_INTERVAL_MS).unref();
    tick();
  }

  dispose(): void {
    this.#life.abort();
    clearInterval(this.#timer);
    this.#stopRunning();
  }

  #stopRunning(): void {
    for (const control of this.#running.values()) control.abort();
  }

  /** Runs all exports that are due. Done when they have ended. */
  async tick(): Promise<void> {
    await this.load();
    if (this.signal.aborted) return;
    const now = this.#options.now();
    const runs = this.#schedules.all.map(async schedule => {
      const dueAt = nextScheduledRun(schedule, now);
      if (dueAt === undefined || dueAt > now) return;
      // Up to two ticks late is still on time: due at 09:00:00 and seen at 09:00:45 is 'schedule',
      // seen at 11:00 it is 'catch-up'.
      await this.#execute(schedule, now - dueAt > 2 * TICK_INTERVAL_MS ? 'catch-up' : 'schedule');
    });
    await Promise.all(runs);
  }

  async list(): Promise<ScheduledExportView[]> {
    await this.load();
    return this.#views();
  }

  async add(details: unknown): Promise<ScheduledExportView> {
    await this.load();
    const validated = validateSchedule(details);
    if (this.#schedules.all.length >= MOST_SCHEDULES) {
      throw new ScheduledExportValidationError(`At most ${MOST_SCHEDULES} scheduled exports are supported.`);
    }
    // Comes before storing, so that a schedule with an unusable directory is refused and leaves no
    // record.
    await ensureDirectory(validated.directory);
    const schedule = { id: randomUUID(), createdAt: this.#isoNow(), ...validated };
    await this.#schedules.add(schedule);
    return this.#view(schedule);
  }

  /** Changes only the named details. */
  async update(id: string, changes: unknown): Promise<ScheduledExportView> {
    await this.load();
    const before = this.#schedules.require(id);
    const validated = validateSchedule({ ...before, ...(changes as object) });
    if (validated.directory !== before.directory) await ensureDirectory(validated.directory);
    // Asked for again, since a run may have ended or the schedule may have been removed while the
    // directory was made. The values in `before` would undo that.
    const { createdAt, enabled, lastRun } = this.#schedules.require(id);
    const isSwitchedOn = validated.enabled && !enabled;
    // The next time counts from the later of creation and last run. Switched on at 13:30, an
    // hourly export is therefore due at 14:30, not at once for the hours it was off.
    const schedule = { id, createdAt: isSwitchedOn ? this.#isoNow() : createdAt, ...validated, lastRun };
    await this.#schedules.replace(schedule);
    return this.#view(schedule);
  }

  /** Also stops a running export of the schedule. Its files stay. */
  async remove(id: string): Promise<void> {
    await this.load();
    this.#schedules.require(id);
    // The run ends later by itself. Its last record then finds no schedule and is dropped.
    this.#running.get(id)?.abort();
    await this.#schedules.remove(id);
  }

  /** Runs an export now, also one that is switched off. Done when it has ended. */
  async runNow(id: string): Promise<ScheduledExportView> {
    await this.load();
    const schedule = this.#schedules.require(id);
    if (this.#running.has(id)) throw new ScheduledExportValidationError('This export is already running.');
    await this.#execute(schedule, 'manual');
    // When the schedule was removed during the run, the view shows it as it was before.
    return this.#view(this.#schedules.find(id) ?? schedule);
  }

  /** What is changed meanwhile holds from the next run on. */
  async #execute(schedule: ScheduledExport, trigger: ScheduledExportRun['trigger']): Promise<void> {
    const { id } = schedule;
    // No await may come between this check and the entry below, or two ticks could both start the
    // export.
    if (this.#running.has(id)) return;
    const control = new AbortController();
    this.#running.set(id, control);
    const { now, runExport } = this.#options;
    const startedAt = new Date(now());
    // Stored before the export begins: the new time moves the next run on, and a program that
    // closes meanwhile leaves a trace that `restoreSchedules` turns into an error.
    await this.#recordRun(id, { at: startedAt.toISOString(), trigger, status: 'running' });
    const outcome = await runScheduledExport({ schedule, trigger, startedAt, signal: control.signal }, runExport, now);
    // Goes first, so that the change sent with the outcome no longer shows the export as running.
    this.#running.delete(id);
    await this.#recordRun(id, outcome);
  }

  async #recordRun(id: string, lastRun: ScheduledExportRun): Promise<void> {
    // Read afresh, so that details changed during the run are kept and a removed schedule does not
    // come back.
    const schedule = this.#schedules.find(id);
    if (!schedule) return;
    // A failed write is only logged. The list in memory already has the record, and the export
    // goes on.
    await this.#schedules
      .replace({ ...schedule, lastRun })
      .catch(failure => logger.warn('Persisting scheduled export state failed', id, failure));
  }

  #views(): ScheduledExportView[] {
    return this.#schedules.all.map(schedule => this.#view(schedule));
  }

  #view(schedule: ScheduledExport): ScheduledExportView {
    const next = nextScheduledRun(schedule, this.#options.now());
    const nextRunAt = next === undefined ? undefined : new Date(next).toISOString();
    return { ...schedule, nextRunAt, running: this.#running.has(schedule.id) };
  }

  #isoNow(): string {
    return new Date(this.#options.now()).toISOString();
  }
}

async function ensureDirectory(directory: string): Promise<void> {
  try {
    await mkdir(directory, { recursive: true });
    // `mkdir` also succeeds for a directory that exists but is closed to us. Retention needs to
    // list it, and a run to enter it and write there.
    await access(directory, constants.R_OK | constants.W_OK | constants.X_OK);
  } catch (failure) {
    const { message } = failure as Error;
    throw new ScheduledExportValidationError(`The export directory ${directory} cannot be used: ${message}`);
  }
}
