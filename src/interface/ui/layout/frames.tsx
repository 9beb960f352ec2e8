import type { ComponentPropsWithRef, ReactNode } from 'react';
import { classNames } from '../classNames';
import { Heading, SectionLabel } from '../text/textPieces';

/** A bordered frame that clips what it holds: an editor, a table, a list. */
export function PanelFrame({ className, ...rest }: ComponentPropsWithRef<'div'>) {
  return <div {...rest} className={classNames('overflow-hidden rounded-field border border-line-strong', className)} />;
}

/** Buttons at the right edge, on as many lines as they need. */
export function ButtonRow({ className, ...rest }: ComponentPropsWithRef<'div'>) {
  return <div {...rest} className={classNames('flex flex-wrap items-center justify-end gap-2', className)} />;
}

export interface SectionCardProps extends Omit<ComponentPropsWithRef<'section'>, 'title'> {
  /** A small line above the title. */
  kicker?: ReactNode;
  title: ReactNode;
  /** Stands at the right of the title, such as a counter. */
  aside?: ReactNode;
}

export function SectionCard({ kicker, title, aside, children, className, ...rest }: SectionCardProps) {
  return (
    <section {...rest} className={classNames('rounded-panel border border-line bg-ground p-4', className)}>
      <header className="mb-3 flex items-end gap-4">
        <div className="min-w-0 flex-1">
          {kicker && <SectionLabel className="mb-0.5 block">{kicker}</SectionLabel>}
          <Heading>{title}</Heading>
        </div>
        {aside && <div className="shrink-0 text-bar text-faint tabular-nums">{aside}</div>}
      </header>
      {children}
    </section>
  );
}
