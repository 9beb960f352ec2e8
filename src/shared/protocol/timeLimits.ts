/** Longest time, in milliseconds, that the tables of one region may take. Its request is then answered with an error. */
export const REGION_LOAD_TIMEOUT_MS = 25_000;
