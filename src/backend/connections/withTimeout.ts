/** The promise's own outcome, unless that takes longer. The work behind the promise goes on. */
export async function withTimeout<Result>(
  milliseconds: number,
  promise: Promise<Result>,
  message = 'Promise Timed Out',
): Promise<Result> {
  let timer: NodeJS.Timeout | undefined;
  const timeout = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error(message)), milliseconds);
  });
  try {
    return await Promise.race([promise, timeout]);
  } finally {
    clearTimeout(timer);
  }
}
