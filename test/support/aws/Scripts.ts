import type { AwsCall, Members } from './awsCall';
import type { HttpReply } from './awsReply';

export interface Answer {
  /** How many calls it answers; all from now on unless given. */
  times?: number;
  when?: (call: AwsCall) => boolean;
  /** Waits first. An answer with nothing else only delays the ordinary one. */
  delayMs?: number;
  /** The output of the operation, as the SDK's documentation names its members; times as seconds. */
  reply?: Members | ((call: AwsCall) => Members | Promise<Members>);
  /** `status` is 400 unless given; other members go into the error's body. */
  error?: { code: string; message?: string; status?: number; [member: string]: unknown };
  /** Something that AWS would not say. */
  raw?: HttpReply;
  /** Added to the answer unless it is an error. */
  headers?: Record<string, string>;
  /** No answer ever comes. "after" does the work first, as when the answer is lost on its way. */
  hang?: 'before' | 'after';
  /** The connection breaks off instead of an answer. "after" does the work first. */
  cut?: 'before' | 'after';
}

/** The answers that a test laid down. The oldest that fits a call answers it. */
export class Scripts {
  readonly #waiting: { operation: string; answer: Answer; left: number }[] = [];

  add(operation: string, answer: Answer): void {
    this.#waiting.push({ operation, answer, left: answer.times ?? Number.POSITIVE_INFINITY });
  }

  take(call: AwsCall): Answer | undefined {
    const found = this.#waiting.find(
      ({ operation, answer, left }) => left > 0 && operation === call.operation && (answer.when?.(call) ?? true),
    );
    if (found) found.left -= 1;
    return found?.answer;
  }

  clear(): void {
    this.#waiting.length = 0;
  }
}
