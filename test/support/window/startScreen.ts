/*
 * Starts Xvfb, waits until it reports its display, and hands that back with a way to end the
 * process.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createInterface } from 'node:readline';

export interface TestScreen {
  /** For the environment variable DISPLAY. */
  display: string;
  stop(): Promise<void>;
}

/** A screen that nobody sees, for windows that must be real. */
export async function startScreen(): Promise<TestScreen> {
  // Xvfb picks a free display itself and writes its number to descriptor 3, the fourth entry of
  // stdio.
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1920x1080x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  // Serves twice: an early exit ends the race below, and stop() waits for it.
  const exit = once(server, 'exit');
  const numbers = createInterface({ input: server.stdio[3] as NodeJS.ReadableStream });
  const [number] = await Promise.race([
    once(numbers, 'line'),
    exit.then(() => {
      throw new Error('Xvfb did not start.');
    }),
  ]);
  return {
    display: `:${number}`,
    stop: async () => {
      server.kill();
      await exit;
    },
  };
}
