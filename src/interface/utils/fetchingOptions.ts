import type { StreamOptions } from '../../shared/protocol/tables';
import { pageStorage } from './pageStorage';

/** In seconds. */
export const MIN_AUTO_REFRESH_INTERVAL = 2;
export const SET_AUTO_REFRESH = 'SET_AUTO_REFRESH';

export interface FetchingOptions {
  /** Items read for one page, before filtering. */
  paginationLimit: number;
  /** Whether a fetch goes on to further pages by itself. */
  checked: boolean;
  /** A stream pauses at the first of these four. */
  initialStreamLimit: number;
  maxStreamPages: number;
  maxScannedItems: number;
  maxStreamDurationSeconds: number;
  freezeKeyColumns: boolean;
  autoRefresh: boolean;
  /** In seconds. */
  autoRefreshInterval: number;
}

export type StreamRequestOptions = { [N in keyof StreamOptions]-?: NonNullable<StreamOptions[N]> };

const DEFAULT_OPTIONS: FetchingOptions = {
  paginationLimit: 100,
  checked: true,
  initialStreamLimit: 1000,
  maxStreamPages: 250,
  maxScannedItems: 250_000,
  maxStreamDurationSeconds: 60,
  freezeKeyColumns: false,
  autoRefresh: false,
  autoRefreshInterval: 10,
};

/** The stored options; whatever cannot serve there is replaced by its default. */
export function getFetchingOptions(): FetchingOptions {
  const values = pageStorage.fetchingOptions.read();
  if (!values) {
    storeFetchingOptions(DEFAULT_OPTIONS);
    return DEFAULT_OPTIONS;
  }
  return {
    paginationLimit: limitOf(values, 'paginationLimit'),
    checked: Boolean(values.checked),
    initialStreamLimit: limitOf(values, 'initialStreamLimit'),
    maxStreamPages: limitOf(values, 'maxStreamPages'),
    maxScannedItems: limitOf(values, 'maxScannedItems'),
    maxStreamDurationSeconds: limitOf(values, 'maxStreamDurationSeconds'),
    freezeKeyColumns: Boolean(values.freezeKeyColumns),
    autoRefresh: Boolean(values.autoRefresh),
    autoRefreshInterval: autoRefreshIntervalOf(values),
  };
}

/** Keeps the options as the user entered them; `getFetchingOptions` corrects them. */
export function storeFetchingOptions(options: FetchingOptions): void {
  pageStorage.fetchingOptions.write({ ...options });
}

/** The part of the options that goes out with every fetch. */
export function getStreamRequestOptions(): StreamRequestOptions {
  const options = getFetchingOptions();
  return {
    streamSize: options.initialStreamLimit,
    disableStream: !options.checked,
    maxStreamPages: options.maxStreamPages,
    maxScannedItems: options.maxScannedItems,
    maxStreamDurationMs: options.maxStreamDurationSeconds * 1000,
  };
}

type NumberOption = {
  [N in keyof FetchingOptions]: FetchingOptions[N] extends number ? N : never;
}[keyof FetchingOptions];

function limitOf(values: Record<string, unknown>, name: NumberOption): number {
  const limit = leadingInteger(values[name]);
  return limit >= 1 ? limit : DEFAULT_OPTIONS[name];
}

function autoRefreshIntervalOf({ autoRefreshInterval }: Record<string, unknown>): number {
  const seconds = leadingInteger(autoRefreshInterval);
  return Number.isNaN(seconds) ? DEFAULT_OPTIONS.autoRefreshInterval : Math.max(MIN_AUTO_REFRESH_INTERVAL, seconds);
}

function leadingInteger(value: unknown): number {
  return Number.parseInt(String(value), 10);
}
