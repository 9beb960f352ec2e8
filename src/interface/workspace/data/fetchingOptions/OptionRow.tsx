import type { ReactNode } from 'react';

export interface OptionRowProps {
  label: ReactNode;
  /** The id of the control. */
  htmlFor: string;
  children: ReactNode;
}

/** A line with a label at the left and its control at the right. */
export function OptionRow({ label, htmlFor, children }: OptionRowProps) {
  return (
    <div className="flex min-h-8 items-center gap-4">
      <label htmlFor={htmlFor} className="min-w-0 flex-1 font-medium">
        {label}
      </label>
      {children}
    </div>
  );
}
