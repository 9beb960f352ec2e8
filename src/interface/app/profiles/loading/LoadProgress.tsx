export interface LoadProgressProps {
  /** 0 while it is not known. */
  foundCount: number;
  loadedCount: number;
}

/** A thin line along the top edge of the window. */
export function LoadProgress({ foundCount, loadedCount }: LoadProgressProps) {
  // Finding the profiles is half of the work.
  const percentage = foundCount > 0 ? Math.min(100, 50 + (50.5 * loadedCount) / foundCount) : 0;
  return (
    <div
      role="progressbar"
      aria-label="Loading profiles"
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(percentage)}
      className="fixed inset-x-0 top-0 h-0.5"
    >
      <div className="h-full bg-accent transition-[width] duration-300" style={{ width: `${percentage}%` }} />
    </div>
  );
}
