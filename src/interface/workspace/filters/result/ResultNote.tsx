/*
 * Draws the strip that the notes on rows share, coloured by its tone. The role "status" lets
 * screen readers announce it without moving the focus, and the tests find notes by it.
 */
import type { ReactNode } from 'react';
import { classNames } from '../../../ui';

interface ResultNoteProps {
  tone?: 'info' | 'warning';
  children: ReactNode;
}

/** One line over the rows. */
export function ResultNote({ tone = 'info', children }: ResultNoteProps) {
  return (
    <div
      role="status"
      className={classNames(
        'flex flex-wrap items-center gap-x-3 border-line border-b whitespace-pre-wrap px-2.5 py-1 text-bar',
        tone === 'info' ? 'bg-info-tint text-info' : 'bg-warn-tint text-warn',
      )}
    >
      {children}
    </div>
  );
}
