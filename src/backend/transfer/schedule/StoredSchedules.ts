import type { ScheduledExport } from '../../../shared/protocol/transfer';
import type { KeyValueStore } from '../../connections/settings/openKeyValueStore';
import { restoreSchedules } from './restoreSchedules';
import { ScheduledExportValidationError } from './ScheduledExportValidationError';

const STORAGE_KEY = 'scheduledExports';

/** The schedules in the order of their making. A change counts at once; a failure means that it is not stored yet. */
export class StoredSchedules {
  #list: readonly ScheduledExport[] = [];
  #loaded: Promise<void> | undefined;

  constructor(
    private readonly store: Pick<KeyValueStore, 'getItem' | 'setItem'>,
    private readonly onChange: (changedId: string) => void,
  ) {}

  get all(): readonly ScheduledExport[] {
    return this.#list;
  }

  /** Reads what is stored, once. After a failure, the next call tries again. */
  load(): Promise<void> {
    this.#loaded ??= this.#read().catch(failure => {
      this.#loaded = undefined;
      throw failure;
    });
    return this.#loaded;
  }

  async #read(): Promise<void> {
    this.#list = restoreSchedules(await this.store.getItem(STORAGE_KEY));
  }

  /** Goes on with what is stored now. */
  async reload(): Promise<void> {
    this.#list = [];
    this.#loaded = undefined;
    await this.load();
    this.onChange('');
  }

  find(id: string): ScheduledExport | undefined {
    return this.#list.find(schedule => schedule.id === id);
  }

  require(id: string): ScheduledExport {
    const schedule = this.find(id);
    if (!schedule) throw new ScheduledExportValidationError('This scheduled export no longer exists.');
    return schedule;
  }

  add(schedule: ScheduledExport): Promise<void> {
    return this.#change([...this.#list, schedule], schedule.id);
  }

  replace(changed: ScheduledExport): Promise<void> {
    const list = this.#list.map(schedule => (schedule.id === changed.id ? changed : schedule));
    return this.#change(list, changed.id);
  }

  remove(id: string): Promise<void> {
    return this.#change(
      this.#list.filter(schedule => schedule.id !== id),
      id,
    );
  }

  #change(list: readonly ScheduledExport[], changedId: string): Promise<void> {
    this.#list = list;
    this.onChange(changedId);
    return this.store.setItem(STORAGE_KEY, list);
  }
}
