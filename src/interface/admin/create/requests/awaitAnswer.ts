export interface Answer<Result> {
  succeed: (result: Result) => void;
  fail: (message: string) => void;
}

/**
 * Waits for a message that answers a request, whatever becomes of the screen that sent it. `listen` attaches the
 * listeners and gives what removes them.
 */
export async function awaitAnswer<Result>(listen: (answer: Answer<Result>) => (() => void)[]): Promise<Result> {
  let stops: (() => void)[] = [];
  try {
    return await new Promise<Result>((resolve, reject) => {
      stops = listen({ succeed: resolve, fail: message => reject(new Error(message)) });
    });
  } finally {
    for (const stop of stops) stop();
  }
}
