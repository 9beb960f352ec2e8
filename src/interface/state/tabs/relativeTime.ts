/** How long ago an ISO time was, in short; empty when there is no such time. */
export function relativeTime(isoTime: string | undefined, now = Date.now()): string {
  const age = now - Date.parse(isoTime ?? '');
  if (Number.isNaN(age)) return '';
  const seconds = Math.max(0, Math.round(age / 1000));
  const minutes = Math.round(seconds / 60);
  const hours = Math.round(minutes / 60);
  const days = Math.round(hours / 24);
  if (seconds < 60) return 'just now';
  if (minutes < 60) return `${minutes} min ago`;
  if (hours < 48) return `${hours} h ago`;
  if (days < 30) return `${days} d ago`;
  return `${Math.round(days / 30)} mo ago`;
}
