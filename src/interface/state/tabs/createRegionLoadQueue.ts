import { REGION_LOAD_TIMEOUT_MS } from '../../../shared/protocol/timeLimits';
import { type RegionTablesSender, requestRegionTables } from './regionTables';

/** The backend gives up first, and says why. */
const ANSWER_TIMEOUT_MS = REGION_LOAD_TIMEOUT_MS + 5_000;

export interface RegionLoadQueueOptions {
  /** Regions that load at the same time; 4 by default. */
  concurrency?: number;
  /** How long one region may take; a little longer than the backend waits by default. */
  timeoutMs?: number;
  onTimeout?: (region: string) => void;
}

export interface RegionLoadQueue {
  /** Regions that neither wait nor load yet are loaded, in this order. */
  enqueue(regions: readonly string[]): void;
  /** The region has answered: its place goes to the next one. */
  settle(region: string): void;
  dispose(): void;
  /** How many wait or load. */
  readonly pending: number;
  readonly inFlight: string[];
}

/** Asks for the tables of many regions without flooding the backend. */
export function createRegionLoadQueue(
  sender: RegionTablesSender,
  profileName: string,
  { concurrency, timeoutMs = ANSWER_TIMEOUT_MS, onTimeout }: RegionLoadQueueOptions = {},
): RegionLoadQueue {
  const places = Math.max(1, Math.trunc(concurrency || 4));
  const waiting = new Set<string>();
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  let isDisposed = false;

  function loadNext(): void {
    for (const region of waiting) {
      if (timers.size >= places) return;
      waiting.delete(region);
      timers.set(
        region,
        setTimeout(() => giveUp(region), timeoutMs),
      );
      requestRegionTables(sender, profileName, region);
    }
  }

  function giveUp(region: string): void {
    try {
      onTimeout?.(region);
    } finally {
      settle(region);
    }
  }

  function settle(region: string): void {
    clearTimeout(timers.get(region));
    if (timers.delete(region)) loadNext();
  }

  return {
    enqueue: regions => {
      if (isDisposed) return;
      for (const region of regions) if (!timers.has(region)) waiting.add(region);
      loadNext();
    },
    settle,
    dispose: () => {
      isDisposed = true;
      for (const timer of timers.values()) clearTimeout(timer);
      timers.clear();
      waiting.clear();
    },
    get pending() {
      return waiting.size + timers.size;
    },
    get inFlight() {
      return [...timers.keys()];
    },
  };
}
