/*
 * Gives the toolbar buttons one size and a tooltip below; both are set after the spread and left
 * out of the props type.
 */
import { IconButton, type IconButtonProps } from '../../ui';

export function ToolButton(props: Omit<IconButtonProps, 'size' | 'tooltipPlacement'>) {
  return <IconButton {...props} size="xs" tooltipPlacement="bottom" />;
}
