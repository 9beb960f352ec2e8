import { isRecord } from '../../../shared/values/isRecord';
import { pageStorage } from '../pageStorage';

/** What the storage has under the name of a model, the latest edits included. Nobody has checked it yet. */
export function readDesignerModel(name: string): Readonly<Record<string, unknown>> | undefined {
  const stored = pageStorage.designerModel.of(name).read();
  const changes = pageStorage.designerModelChanges.of(name).read();
  if (!stored || !isRecord(changes?.model) || changes.since !== (stored.updatedAt ?? '')) return stored;
  const rows = new Map([...rowsOf(stored.data), ...rowsOf(changes.rows)].map(row => [row.__id, row]));
  const order = Array.isArray(changes.order) ? changes.order : [...rows.keys()];
  return { ...changes.model, data: order.map(id => rows.get(id)) };
}

function rowsOf(list: unknown): readonly Record<string, unknown>[] {
  return Array.isArray(list) ? list.filter(isRecord) : [];
}
