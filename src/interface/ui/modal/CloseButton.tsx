/*
 * Draws a labelled icon button on top of the react-aria Button, so callers pass `onPress` and
 * `isDisabled`, and the `data-hovered` and `data-disabled` styles follow the state that Button
 * sets. Size and theme each pick a row from a table, and the prop types come from the keys of
 * those tables.
 */
import X from 'lucide-react/icons/x';
import { Button, type ButtonProps } from 'react-aria-components/Button';
import { classNames } from '../classNames';
import { renderIcon } from '../icons';

const sizes = {
  xs: { button: 'size-7 rounded-control', icon: 'size-4' },
  sm: { button: 'size-9 rounded-field', icon: 'size-5' },
  md: { button: 'size-10 rounded-field', icon: 'size-5' },
  lg: { button: 'size-11 rounded-field', icon: 'size-6' },
};

const themes = {
  light: 'text-faint data-hovered:bg-hover data-hovered:text-normal',
  dark: 'text-bubble-text/70 data-hovered:bg-bubble-text/15 data-hovered:text-bubble-text',
};

export interface CloseButtonProps extends Omit<ButtonProps, 'children' | 'className'> {
  label?: string | undefined;
  size?: keyof typeof sizes | undefined;
  /** "dark" is for surfaces that are dark in both themes of the page. */
  theme?: keyof typeof themes | undefined;
  className?: string | undefined;
}

/** The X in the corner of what can be closed. */
export function CloseButton({ label = 'Close', size = 'sm', theme = 'light', className, ...rest }: CloseButtonProps) {
  // `rest` is spread first, so an `aria-label` passed in it loses to `label`: callers must name
  // the button through `label`.
  return (
    <Button
      {...rest}
      aria-label={label}
      className={classNames(
        'inline-flex shrink-0 items-center justify-center data-disabled:cursor-not-allowed data-disabled:opacity-50',
        sizes[size].button,
        themes[theme],
        className,
      )}
    >
      {renderIcon(X, sizes[size].icon)}
    </Button>
  );
}
