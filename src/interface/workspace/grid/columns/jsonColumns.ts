import { MAX_PATH_STEPS } from '../../../../shared/text/documentPath';
import type { ItemPath } from '../../../../shared/values';
import { pageStorage } from '../../../utils/pageStorage';

const MAX_COLUMNS = 30;
/** Tells the other tabs of the window. */
export const JSON_COLUMNS_CHANGED = 'sorvanta-json-columns';

/** The paths inside items that the user has made columns of a table. */
export function readJsonColumns(tablePath: string): ItemPath[] {
  return pageStorage.jsonColumns.of(tablePath).read().filter(isPath).slice(0, MAX_COLUMNS);
}

/** Fails with a sentence for the user when there is no room for another. */
export function addJsonColumn(tablePath: string, path: ItemPath): void {
  const paths = readJsonColumns(tablePath);
  if (paths.some(isSamePath(path))) return;
  if (paths.length >= MAX_COLUMNS) {
    throw new Error(`Remove a saved JSON column before adding another (maximum ${MAX_COLUMNS}).`);
  }
  store(tablePath, [...paths, path]);
}

export function removeJsonColumn(tablePath: string, path: ItemPath): void {
  const isRemoved = isSamePath(path);
  store(
    tablePath,
    readJsonColumns(tablePath).filter(other => !isRemoved(other)),
  );
}

function store(tablePath: string, paths: readonly ItemPath[]): void {
  pageStorage.jsonColumns.of(tablePath).save(paths);
  window.dispatchEvent(new Event(JSON_COLUMNS_CHANGED));
}

function isSamePath(path: ItemPath): (other: ItemPath) => boolean {
  const text = JSON.stringify(path);
  return other => JSON.stringify(other) === text;
}

function isPath(value: unknown): value is ItemPath {
  if (!Array.isArray(value) || value.length === 0 || value.length > MAX_PATH_STEPS) return false;
  return typeof value[0] === 'string' && value.every(isStep);
}

function isStep(step: unknown): boolean {
  return typeof step === 'string' || (Number.isSafeInteger(step) && Number(step) >= 0);
}
