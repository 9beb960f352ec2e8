/** A failure whose message was written for the user: it says what happened or what to do, and holds no secret. */
export class ExplainedError extends Error {
  /** Shown below the general sentence that every record of the same code has. */
  get hint(): string {
    return this.message;
  }
}
