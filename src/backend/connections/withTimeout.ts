/** The promise's own outcome, unless that takes longer. The work behind the promise goes on. */
export async function withTimeout<Result>(
  milliseconds: number,
  promise: Promise<Result>,
  failure: string | Error = 'Promise Timed Out',
): Promise<Result> {
  let timer: NodeJS.Timeout | undefined;
  const timeout = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(typeof failure === 'string' ? new Error(failure) : failure), milliseconds);
  });
  try {
    return await Promise.race([promise, timeout]);
  } finally {
    clearTimeout(timer);
  }
}
