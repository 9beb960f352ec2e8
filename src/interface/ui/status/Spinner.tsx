import { classNames } from '../classNames';

export interface SpinnerProps {
  /** Shown beside the ring and announced. Without it the ring is decoration for text that stands next to it. */
  label?: string;
  className?: string;
}

/** A small turning ring, which appears after 300 ms and keeps its room from the start. */
export function Spinner({ label, className }: SpinnerProps) {
  const ring = (
    <span
      aria-hidden
      className={classNames(
        'inline-block size-4 shrink-0 animate-spinner rounded-full border-2 border-current/25 border-t-current',
        className,
      )}
    />
  );
  if (!label) return ring;
  return (
    <span role="status" className="inline-flex items-center gap-2 text-soft">
      {ring}
      {label}
    </span>
  );
}
