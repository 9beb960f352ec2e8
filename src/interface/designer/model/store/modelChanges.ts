import type { DesignerModel, DesignerRow } from '../types';

/** What turns a stored model into a later one: `readDesignerModel` does. Applied to the later one, it changes nothing. */
export interface ModelChanges {
  /** When the stored model was last edited: a file may have put another one in its place. */
  readonly since: string;
  /** The model without its rows. */
  readonly model: Omit<DesignerModel, 'data'>;
  /** Rows that are new or not as they were. */
  readonly rows: readonly DesignerRow[];
  /** The ids of all rows, where their order is another one. */
  readonly order?: readonly string[];
}

export function changesBetween(stored: DesignerModel, { data, ...model }: DesignerModel): ModelChanges {
  const before = new Set(stored.data);
  const isSameOrder =
    data.length === stored.data.length && data.every(({ __id }, index) => __id === stored.data[index]!.__id);
  return {
    since: stored.updatedAt ?? '',
    model,
    rows: data.filter(row => !before.has(row)),
    ...(!isSameOrder && { order: data.map(({ __id }) => __id) }),
  };
}
