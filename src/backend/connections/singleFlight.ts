/** Runs the task, unless one with the same key is still running: then both callers get that one's result. */
export type SingleFlight = <Result>(key: string, task: () => Promise<Result>) => Promise<Result>;

/** For an owner whose tasks must not be mixed up with those of another one, such as a store that replaces a store. */
export function createSingleFlight(): SingleFlight {
  const running = new Map<string, Promise<unknown>>();
  return <Result>(key: string, task: () => Promise<Result>) => {
    const known = running.get(key);
    // One key always stands for the same kind of task, and so for the same kind of result.
    if (known) return known as Promise<Result>;
    const run = task().finally(() => running.delete(key));
    running.set(key, run);
    return run;
  };
}

/** The one for the whole process. */
export const singleFlight: SingleFlight = createSingleFlight();
