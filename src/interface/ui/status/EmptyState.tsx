/*
 * Stacks an optional icon, a title, an optional description and optional buttons in a centred
 * column. One size switch sets spacing, text and icon together. Other attributes reach the outer
 * element, which is how `PanelBoundary` gives it the role `alert`.
 */
import type { HTMLAttributes, ReactNode } from 'react';
import { classNames } from '../classNames';
import { type Icon, renderIcon } from '../icons';

export interface EmptyStateProps extends Omit<HTMLAttributes<HTMLDivElement>, 'title'> {
  icon?: Icon | undefined;
  title: ReactNode;
  description?: ReactNode;
  /** Buttons that lead out of the empty state. */
  actions?: ReactNode;
  size?: 'sm' | 'md' | undefined;
}

/** Stands where a list or a panel has nothing to show. */
export function EmptyState({ icon, title, description, actions, size = 'md', className, ...rest }: EmptyStateProps) {
  const isSmall = size === 'sm';
  // Children passed in `rest` never show, since those written here replace them. An absent
  // description or absent actions leave out their wrapper as well, so no empty box adds a gap.
  return (
    <div
      {...rest}
      className={classNames(
        'flex flex-col items-center justify-center text-center',
        isSmall ? 'gap-2 p-4 text-bar' : 'gap-3 p-8 text-body',
        className,
      )}
    >
      {icon && (
        <span
          className={classNames(
            'flex items-center justify-center rounded-full bg-sunken text-faint',
            isSmall ? 'size-9' : 'size-12',
          )}
        >
          {renderIcon(icon, isSmall ? 'size-4' : 'size-5')}
        </span>
      )}
      <div className="flex flex-col items-center gap-1">
        <div className={classNames('font-semibold', !isSmall && 'text-title')}>{title}</div>
        {description && <div className="max-w-96 text-pretty text-faint">{description}</div>}
      </div>
      {actions && <div className="mt-1 flex flex-wrap justify-center gap-2">{actions}</div>}
    </div>
  );
}
