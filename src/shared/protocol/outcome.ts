/** What became of a request: its result, or the error that ended it. */
export type Outcome<Result extends object, Failure> = (Result & { error?: undefined }) | { error: Failure };
