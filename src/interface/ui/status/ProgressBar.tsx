import { classNames } from '../classNames';

export interface ProgressBarProps {
  /** 0 to 100. */
  value: number;
  /** Names what is under way. */
  label: string;
  className?: string | undefined;
}

/** How far work has come, as a filling line. */
export function ProgressBar({ value, label, className }: ProgressBarProps) {
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={value}
      className={classNames('h-1.5 overflow-hidden rounded-full bg-sunken ring-1 ring-line ring-inset', className)}
    >
      <div className="h-full rounded-full bg-accent transition-[width] duration-300" style={{ width: `${value}%` }} />
    </div>
  );
}
