/*
 * Draws a short inline label whose colours hang on a single `palette-…` class. The tone picks that
 * palette through `toneColor` unless the caller names a colour, and the background, text, ring and
 * mark all take their colour from it.
 */
import type { ComponentPropsWithRef } from 'react';
import { classNames } from '../classNames';
import { type Icon, renderIcon } from '../icons';
import type { Tone } from './tones';

export type PaletteColor =
  | 'gray'
  | 'brand'
  | 'error'
  | 'warning'
  | 'success'
  | 'slate'
  | 'sky'
  | 'blue'
  | 'indigo'
  | 'purple'
  | 'pink'
  | 'orange';

/**
 * As a `Record` over `Tone`, it stops compiling when a tone is added without a colour. `info` and
 * `accent` look the same and differ only in `data-tone`.
 */
const toneColor: Record<Tone, PaletteColor> = {
  neutral: 'gray',
  info: 'brand',
  accent: 'brand',
  success: 'success',
  warning: 'warning',
  danger: 'error',
};

export interface BadgeProps extends Omit<ComponentPropsWithRef<'span'>, 'color'> {
  tone?: Tone | undefined;
  /** Overrides the tone's colour. */
  color?: PaletteColor | undefined;
  /** Fully rounded ends, the default, or a slightly rounded rectangle. */
  pill?: boolean | undefined;
  dot?: boolean | undefined;
  /** Ignored beside a dot. */
  icon?: Icon | undefined;
  size?: 'sm' | 'md' | undefined;
}

/** A small status mark. */
export function Badge({
  tone = 'neutral',
  color = toneColor[tone],
  pill = true,
  dot = false,
  icon,
  size = 'md',
  className,
  children,
  ...rest
}: BadgeProps) {
  // `rest` comes first, so a caller cannot replace `data-tone`. It keeps the tone even when
  // `color` wins: `danger` with `sky` gives `palette-sky` and `data-tone="danger"`.
  return (
    <span
      {...rest}
      data-tone={tone}
      className={classNames(
        `palette-${color}`,
        'inline-flex shrink-0 items-center gap-1 whitespace-nowrap bg-palette-tint font-semibold text-palette-text uppercase tracking-wide ring-1 ring-palette-edge ring-inset',
        size === 'sm' ? 'h-4 px-1.5 text-[10px]' : 'h-5 px-2 text-[10.5px]',
        pill ? 'rounded-full' : 'rounded-[5px]',
        className,
      )}
    >
      {dot ? (
        <span aria-hidden className="size-[5px] rounded-full bg-palette-mark" />
      ) : (
        renderIcon(icon, 'size-3 text-palette-mark')
      )}
      {children}
    </span>
  );
}
