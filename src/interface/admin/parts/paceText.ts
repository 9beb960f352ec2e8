const MINUTE_MS = 60_000;

export interface Pace {
  /** Records so far. */
  done: number;
  /** An estimate, which may be too low. */
  total: number;
  elapsedMs: number;
}

/** How fast long work goes and how long it will take, as in "1,200 records per second, about 3 minutes left". */
export function paceText({ done, total, elapsedMs }: Pace): string | undefined {
  if (done === 0 || elapsedMs < 1_000) return undefined;
  const speed = `${Math.round((done * 1_000) / elapsedMs).toLocaleString()} records per second`;
  const leftMs = ((total - done) * elapsedMs) / done;
  return leftMs > 0 ? `${speed}, ${timeLeft(leftMs)} left` : speed;
}

function timeLeft(milliseconds: number): string {
  const minutes = Math.round(milliseconds / MINUTE_MS);
  if (minutes < 1) return 'less than a minute';
  if (minutes === 1) return 'about a minute';
  return minutes < 120 ? `about ${minutes} minutes` : `about ${Math.round(minutes / 60)} hours`;
}
