import { isRecord } from '../../../shared/values/isRecord';
import { json } from './formats';

/** A saved query of one table. */
export interface Favorite {
  id: string;
  name: string;
  /** The state of the filter bar when it was saved. */
  params: Record<string, unknown>;
}

export const favorite = json(toFavorite);

export const favorites = json((stored): readonly Favorite[] =>
  Array.isArray(stored) ? stored.flatMap(value => toFavorite(value) ?? []) : [],
);

/** Undefined for anything else. One that came from a file may have a number as its id. */
export function toFavorite(stored: unknown): Favorite | undefined {
  if (!isRecord(stored)) return undefined;
  const { id, name, params } = stored;
  if (id === undefined || id === null || typeof name !== 'string' || !isRecord(params)) return undefined;
  return { ...stored, id: String(id), name, params };
}
