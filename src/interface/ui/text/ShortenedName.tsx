import { classNames } from '../classNames';

export interface ShortenedNameProps {
  name: string;
  className?: string | undefined;
}

/** Letters that stay at the end: "-production-eu" and "-staging-eu" differ in them. */
const END_LENGTH = 14;

/** A name on one line that is cut in the middle where it has too little room: what tells names apart ends them. */
export function ShortenedName({ name, className }: ShortenedNameProps) {
  const letters = Array.from(name);
  if (letters.length <= 1.5 * END_LENGTH) {
    return <span className={classNames('min-w-0 truncate', className)}>{name}</span>;
  }
  return (
    <span className={classNames('relative flex min-w-0 justify-end overflow-hidden whitespace-pre', className)}>
      {/* Read out in one piece. */}
      <span className="sr-only">{name}</span>
      {/* Not "truncate", which would swallow a blank before the last letters. */}
      <span aria-hidden className="min-w-[1.5em] overflow-hidden text-ellipsis">
        {letters.slice(0, -END_LENGTH).join('')}
      </span>
      {/* With still less room the last letters stay. */}
      <span aria-hidden className="mr-auto shrink-0">
        {letters.slice(-END_LENGTH).join('')}
      </span>
    </span>
  );
}
