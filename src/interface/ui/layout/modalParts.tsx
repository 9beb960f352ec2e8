import type { ComponentPropsWithRef, ReactNode } from 'react';
import { classNames } from '../classNames';

/** The column that fills the content of a modal. */
export function ModalBody({ className, ...rest }: ComponentPropsWithRef<'div'>) {
  return <div {...rest} className={classNames('flex flex-col gap-4 p-4 text-soft', className)} />;
}

export interface ModalFooterProps extends ComponentPropsWithRef<'div'> {
  /** Stands at the left: a status, a secondary action. */
  start?: ReactNode;
}

/** The row that holds the buttons of a modal, at its right edge. */
export function ModalFooter({ start, children, className, ...rest }: ModalFooterProps) {
  return (
    <div {...rest} className={classNames('flex items-center gap-4 border-line border-t px-4 py-3', className)}>
      {start && <div className="min-w-0 flex-1">{start}</div>}
      <div className={classNames('flex items-center justify-end gap-2', !start && 'flex-1')}>{children}</div>
    </div>
  );
}
