import pLimit from 'p-limit';
import type { TerminalReply, TerminalRequest } from '../../shared/protocol/tableTools';
import { messageOf } from '../../shared/text/causes';
import type { MessageOfScript, MessageToScript, Script, ScriptOutcome } from './scriptMessages';
import ScriptWorker from './worker/scriptWorker?worker';

/** Scripts start all of their changes at once. A page in a browser may have 64 requests, and has others. */
const MAX_CALLS = 32;

/**
 * Runs scripts that were written while the program runs, one after the other, in a place of their own: they neither reach
 * the page nor hold it up. What they ask of the database is asked for one table's profile and region.
 */
export class ScriptRunner {
  #worker: Worker | undefined;
  readonly #limitCalls = pLimit(MAX_CALLS);
  #end: ((outcome: ScriptOutcome) => void) | undefined;

  constructor(
    private readonly tablePath: string,
    private readonly send: (request: TerminalRequest) => Promise<TerminalReply>,
  ) {}

  get isRunning(): boolean {
    return this.#end !== undefined;
  }

  /** Never fails. What a script started and did not wait for goes on after its end. */
  run(script: Script): Promise<ScriptOutcome> {
    this.#worker ??= this.#start();
    this.#post(this.#worker, { kind: 'run', script });
    return new Promise(resolve => {
      this.#end = resolve;
    });
  }

  /** Ends the script and all that it started, wherever it is. What it has asked of the database may still happen. */
  stop(): void {
    this.#worker?.terminate();
    this.#limitCalls.clearQueue();
    this.#worker = undefined;
    this.#finish({ status: 'stopped' });
  }

  #start(): Worker {
    const worker = new ScriptWorker();
    worker.onmessage = ({ data }: MessageEvent<MessageOfScript>) => {
      if (data.kind === 'end') this.#finish(data.outcome);
      else void this.#ask(worker, data);
    };
    // Errors of the scripts themselves stay in there.
    worker.onerror = () => {
      this.#worker = undefined;
      const text = 'The script could not be started. Restart Sorvanta and try again.';
      this.#finish({ status: 'failed', text, hasMessage: true, wasPromise: false });
    };
    return worker;
  }

  async #ask(worker: Worker, { id, method, params }: MessageOfScript & { kind: 'call' }): Promise<void> {
    try {
      const reply = await this.#limitCalls(() => this.send({ tablePath: this.tablePath, method, params }));
      this.#post(worker, { kind: 'reply', id, reply });
    } catch (error) {
      this.#post(worker, { kind: 'reply', id, failure: messageOf(error) });
    }
  }

  #post(worker: Worker, message: MessageToScript): void {
    worker.postMessage(message);
  }

  #finish(outcome: ScriptOutcome): void {
    this.#end?.(outcome);
    this.#end = undefined;
  }
}
