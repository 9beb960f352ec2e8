import type { ReactNode } from 'react';
import { Heading, HelperText } from '../../../ui';

export interface SettingBlockProps {
  title: string;
  /** Explains the setting, under its controls. */
  hint?: ReactNode;
  children: ReactNode;
}

/** One row of a settings page: what the setting is called at the left, its controls at the right. */
export function SettingBlock({ title, hint, children }: SettingBlockProps) {
  return (
    <section className="grid gap-x-8 gap-y-2 border-line border-t py-4 first:border-t-0 @xl:grid-cols-[180px_minmax(0,1fr)]">
      <Heading className="text-body text-pretty @xl:mt-1.75">{title}</Heading>
      <div className="flex min-w-0 flex-col gap-2">
        {children}
        {hint && <HelperText className="text-pretty">{hint}</HelperText>}
      </div>
    </section>
  );
}
