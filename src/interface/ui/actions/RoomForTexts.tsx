import type { ReactNode } from 'react';

interface RoomForTextsProps {
  texts: readonly string[];
  /** Stands before each of the texts. */
  icon: ReactNode;
  children: ReactNode;
}

/** As wide as the widest of the texts would be. Only its content is seen, read and found. */
export function RoomForTexts({ texts, icon, children }: RoomForTextsProps) {
  return (
    <span className="inline-grid justify-items-center gap-[inherit] *:col-start-1 *:row-start-1 *:flex *:items-center *:gap-[inherit]">
      <span>{children}</span>
      {texts.map(text => (
        <span key={text} aria-hidden className="invisible h-0">
          {icon}
          <span data-text={text} className="before:content-[attr(data-text)]" />
        </span>
      ))}
    </span>
  );
}
