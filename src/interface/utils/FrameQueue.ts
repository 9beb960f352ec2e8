import { afterNextFrame } from './afterNextFrame';

/**
 * Runs tasks in their order: one at once, those that come before the next frame is painted together after it.
 * A quick stream of messages would keep the page from painting anything until its end.
 */
export class FrameQueue {
  #waiting: (() => void)[] | undefined;

  add(task: () => void): void {
    if (this.#waiting) this.#waiting.push(task);
    else this.#run([task]);
  }

  #run(tasks: readonly (() => void)[]): void {
    const waiting: (() => void)[] = [];
    this.#waiting = waiting;
    afterNextFrame(() => {
      this.#waiting = undefined;
      if (waiting.length > 0) this.#run(waiting);
    });
    for (const task of tasks) task();
  }
}
