import { memo } from 'react';
import type { UtilityButtonProps } from './UtilityButton';
import { UtilityButton } from './UtilityButton';

export interface IconButtonProps extends Omit<UtilityButtonProps, 'tooltip' | 'color' | 'tooltipDelay' | 'href'> {
  /** The accessible name, and the tooltip unless `tooltip` says otherwise. */
  label: string;
  tooltip?: string | false | undefined;
  variant?: 'secondary' | 'tertiary' | undefined;
  /** Makes it a toggle button and says whether it is on. */
  isPressed?: boolean | undefined;
}

/** With the same `onClick` as before it is not drawn again. */
export const IconButton = memo(function IconButton({
  label,
  tooltip = label,
  variant = 'tertiary',
  isPressed,
  ...rest
}: IconButtonProps) {
  return (
    <UtilityButton
      {...rest}
      aria-label={label}
      aria-pressed={isPressed ?? rest['aria-pressed']}
      tooltip={tooltip || undefined}
      color={variant}
    />
  );
});
