/*
 * Draws a block with a coloured left border, an optional icon and an optional title above its
 * content. The tone chooses both the colours and the icon. The icon table is exported because
 * toasts draw from it too, so a change here shows in both.
 */
import CircleAlert from 'lucide-react/icons/circle-alert';
import CircleCheck from 'lucide-react/icons/circle-check';
import Info from 'lucide-react/icons/info';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import type { ElementType, HTMLAttributes, ReactNode } from 'react';
import { classNames } from '../classNames';
import { type Icon, renderIcon } from '../icons';
import type { Tone } from './tones';

export type NoticeTone = Exclude<Tone, 'neutral' | 'accent'>;

export const noticeIcons: Record<NoticeTone, Icon> = {
  info: Info,
  success: CircleCheck,
  warning: TriangleAlert,
  danger: CircleAlert,
};

const toneLook: Record<NoticeTone, string> = {
  info: 'border-info bg-info-tint text-info',
  success: 'border-good bg-good-tint text-good',
  warning: 'border-warn bg-warn-tint text-warn',
  danger: 'border-bad bg-bad-tint text-bad',
};

/**
 * The HTML `title` is left out of the inherited attributes because here it is visible content of
 * any kind, not a tooltip string.
 */
export interface CalloutProps extends Omit<HTMLAttributes<HTMLElement>, 'title'> {
  tone?: NoticeTone | undefined;
  title?: ReactNode;
  /** Shows the tone's icon before the text. */
  icon?: boolean | undefined;
  /**
   * A component given here must pass on `className`, `data-tone` and its children, or the look and
   * the text are lost.
   */
  as?: ElementType | undefined;
}

/** A notice inside a screen or dialog. */
export function Callout({
  tone = 'info',
  title,
  icon = false,
  as: Element = 'div',
  className,
  children,
  ...rest
}: CalloutProps) {
  // `whitespace-pre-line` keeps the line breaks of a plain string, so a message of several lines
  // needs no markup.
  return (
    <Element
      {...rest}
      data-tone={tone}
      className={classNames('flex gap-2 rounded-control border-l-3 px-3 py-2', toneLook[tone], className)}
    >
      {icon && renderIcon(noticeIcons[tone], 'mt-px size-4')}
      <div className="min-w-0 flex-1 whitespace-pre-line wrap-anywhere">
        {title && <div className="font-semibold">{title}</div>}
        {children}
      </div>
    </Element>
  );
}
