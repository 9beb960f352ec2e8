/** Lets the browser ask before the page goes, until the returned function is called. */
export function keepPage(isNeeded = () => true): () => void {
  const ask = (event: BeforeUnloadEvent) => {
    if (isNeeded()) event.preventDefault();
  };
  addEventListener('beforeunload', ask);
  return () => removeEventListener('beforeunload', ask);
}

/** Keeps the page as long as the work runs: nobody would hear how it ends. */
export async function keepPageWhile<Result>(work: () => Promise<Result>): Promise<Result> {
  const release = keepPage();
  try {
    return await work();
  } finally {
    release();
  }
}
