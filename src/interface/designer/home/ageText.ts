import { formatDistanceToNow } from 'date-fns/formatDistanceToNow';

interface Dates {
  readonly createdAt?: string | undefined;
  readonly updatedAt?: string | undefined;
}

/** How long ago a model was made and changed. A time that cannot be read is left out. */
export function ageText({ createdAt, updatedAt }: Dates): string {
  const created = distance(createdAt);
  const updated = distance(updatedAt);
  return [created && `created ${created}`, updated && `updated ${updated}`].filter(Boolean).join(', ');
}

function distance(time: string | undefined): string | undefined {
  const milliseconds = Date.parse(time ?? '');
  return Number.isNaN(milliseconds) ? undefined : formatDistanceToNow(milliseconds, { addSuffix: true });
}
