/**
 * Holds the class names that give buttons their colours, heights and icon sizes, looked up by
 * variant and size. The `Record` types demand an entry for each name, so a new variant or size
 * does not compile until its look is given.
 */
export type ButtonVariant = 'accent' | 'secondary' | 'primary' | 'pressed' | 'danger' | 'ghost' | 'tertiary' | 'link';
export type ButtonSize = 'xs' | 'sm' | 'md';

/**
 * Three variants share this string, so a change here shows on all of them. The `aria-expanded`
 * part keeps the hover colour while something that the button opened is showing.
 */
const bordered =
  'border-line-strong bg-raised text-normal shadow-control data-hovered:bg-hover data-pressed:bg-hover aria-expanded:bg-hover';
const plain = 'border-transparent text-soft data-hovered:bg-hover data-hovered:text-normal aria-expanded:bg-hover';

export const variantLook: Record<ButtonVariant, string> = {
  accent: 'border-transparent bg-accent text-accent-text data-hovered:bg-accent-hover data-pressed:bg-accent-hover',
  secondary: bordered,
  primary: bordered,
  pressed: bordered,
  danger: 'border-transparent bg-danger text-accent-text data-hovered:bg-danger-hover data-pressed:bg-danger-hover',
  ghost: plain,
  tertiary: plain,
  link: 'h-auto rounded-[3px] border-0 px-0 text-accent-soft underline-offset-2 data-hovered:underline',
};

export const sizeLook: Record<ButtonSize, string> = {
  xs: 'h-7 gap-1.5 rounded-control px-2.5 text-bar',
  sm: 'h-8 gap-1.5 rounded-field px-3 text-body',
  md: 'h-9 gap-2 rounded-field px-3.5 text-body',
};

/** The on state of a toggle button, whatever its variant, also right after the click, when the pointer rests on it. */
export const pressedLook =
  'aria-pressed:border-accent-soft/35 aria-pressed:bg-selected aria-pressed:text-accent-soft aria-pressed:shadow-none ' +
  'aria-pressed:data-hovered:bg-selected aria-pressed:data-hovered:text-accent-soft';

/**
 * Follows `ButtonSize` like `sizeLook`, but goes to the icon: `xs` and `sm` have the same icon and
 * differ in the button around it.
 */
export const iconLook: Record<ButtonSize, string> = { xs: 'size-3.5', sm: 'size-3.5', md: 'size-4' };
