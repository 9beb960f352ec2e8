import type { ComponentPropsWithRef } from 'react';
import { classNames } from '../../ui';

interface CenteredNoticeProps extends ComponentPropsWithRef<'section'> {
  /** Appears after 300 ms: what is over sooner needs no words. */
  isLate?: boolean;
}

/** A few lines in the middle of the main area, in the place of its content. */
export function CenteredNotice({ isLate = false, className, ...rest }: CenteredNoticeProps) {
  return (
    <section
      {...rest}
      className={classNames(
        'm-auto flex max-w-96 flex-col items-center gap-3 p-8 text-pretty text-center text-soft',
        isLate && 'animate-[appear_1ms_300ms_both]',
        className,
      )}
    />
  );
}
