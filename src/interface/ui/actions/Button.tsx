import type { MouseEvent, ReactNode, Ref } from 'react';
import { Button as AriaButton } from 'react-aria-components/Button';
import { classNames } from '../classNames';
import { type Icon, renderIcon } from '../icons';
import { droppedAttributes, type PassedAttributes, present } from '../passedAttributes';
import { Spinner } from '../status/Spinner';
import { type ButtonSize, type ButtonVariant, iconLook, pressedLook, sizeLook, variantLook } from './buttonLook';
import { RoomForTexts } from './RoomForTexts';
import { whileDisabled } from './whileDisabled';

export interface ButtonProps extends PassedAttributes {
  children?: ReactNode;
  /** What it says at other times. It has room for the longest, so that no button beside it moves under the mouse. */
  otherTexts?: readonly string[] | undefined;
  onClick?: ((event: MouseEvent) => void) | undefined;
  variant?: ButtonVariant | undefined;
  /** 28, 32 (the default) or 36 px high. */
  size?: ButtonSize | undefined;
  icon?: Icon | undefined;
  iconLeading?: Icon | undefined;
  iconTrailing?: Icon | undefined;
  isDisabled?: boolean | undefined;
  disabled?: boolean | undefined;
  /** The action is under way: the button keeps its width and the focus, even if `isDisabled`, and takes no press. */
  isLoading?: boolean | undefined;
  /** Makes it a toggle button and says whether it is on. */
  isPressed?: boolean | undefined;
  fullWidth?: boolean | undefined;
  minWidth?: string | undefined;
  type?: 'button' | 'submit' | undefined;
  autoFocus?: boolean | undefined;
  className?: string | undefined;
  ref?: Ref<HTMLButtonElement> | undefined;
}

export function Button({
  children,
  otherTexts,
  variant = 'secondary',
  size = 'sm',
  icon,
  iconLeading = icon,
  iconTrailing,
  isDisabled = false,
  disabled = false,
  isLoading = false,
  isPressed,
  fullWidth = false,
  minWidth,
  type = 'button',
  className,
  ...rest
}: ButtonProps) {
  const leading = renderIcon(iconLeading, iconLook[size]);
  const content = (
    <>
      {isLoading && leading ? <BusyIcon>{leading}</BusyIcon> : leading}
      {children}
    </>
  );
  return (
    <AriaButton
      {...present({ ...rest, 'aria-pressed': isPressed ?? rest['aria-pressed'] })}
      type={type}
      isDisabled={(isDisabled || disabled) && !isLoading}
      isPending={isLoading}
      style={minWidth ? { minWidth } : {}}
      className={classNames(
        // Without a position, and with nothing to scroll, it needs no layer of its own.
        'inline-flex shrink-0 select-none items-center justify-center overflow-clip whitespace-nowrap border font-medium',
        isLoading && 'relative',
        'data-disabled:cursor-not-allowed data-disabled:opacity-50 data-pending:cursor-progress',
        sizeLook[size],
        variantLook[variant],
        pressedLook,
        fullWidth && 'w-full',
        className,
      )}
      render={domProps => (
        <button
          {...droppedAttributes(rest)}
          {...domProps}
          {...whileDisabled(domProps)}
          // A busy submit button stays the form's button, so that Enter in a field presses it in vain.
          {...(isLoading && { type, onClick: preventDefault })}
          {...(type === 'submit' && { onClickCapture: ignoreRepeatedClick })}
        />
      )}
    >
      {otherTexts ? (
        <RoomForTexts texts={otherTexts} icon={leading}>
          {content}
        </RoomForTexts>
      ) : (
        content
      )}
      {renderIcon(iconTrailing, iconLook[size])}
      {isLoading && !leading && <BusyLine />}
    </AriaButton>
  );
}

function preventDefault(event: MouseEvent) {
  event.preventDefault();
}

/** A double-click sends a form once: by the second click, the first one may have filled it in anew. */
function ignoreRepeatedClick(event: MouseEvent) {
  if (event.detail > 1) event.preventDefault();
}

/** The spinner takes the icon's place; the icon goes on holding the room. */
function BusyIcon({ children }: { children: ReactNode }) {
  return (
    <span className="relative inline-flex items-center justify-center">
      <span className="inline-flex animate-yield">{children}</span>
      <Spinner className="absolute size-3.5" />
    </span>
  );
}

/** Runs along the lower edge of a busy button that has no icon to give up, so that its label stays readable. */
function BusyLine() {
  return (
    <span aria-hidden className="absolute inset-x-0 bottom-0 h-0.5">
      <span className="block h-full w-2/5 animate-sweep rounded-full bg-current" />
    </span>
  );
}
