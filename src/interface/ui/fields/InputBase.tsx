/*
 * Draws the frame, an optional icon, the native input and one sign at its end. For a password that
 * sign is a button that shows or hides the text; for other types it is a warning that appears only
 * while the group is marked invalid. No text is kept here: the value comes with the attributes or
 * from the field around.
 */
import Eye from 'lucide-react/icons/eye';
import EyeOff from 'lucide-react/icons/eye-off';
import Info from 'lucide-react/icons/info';
import { type ComponentPropsWithRef, useState } from 'react';
import { Button } from 'react-aria-components/Button';
import { Group } from 'react-aria-components/Group';
import { Input as AriaInput } from 'react-aria-components/TextField';
import { classNames } from '../classNames';
import { type Icon, renderIcon } from '../icons';
import { present } from '../passedAttributes';
import { type FieldSize, frameLook, frameSize, textFocusLook } from './fieldFrame';

export interface InputBaseProps extends Omit<ComponentPropsWithRef<'input'>, 'size' | 'className'> {
  type?: 'text' | 'number' | 'search' | 'password' | undefined;
  size?: FieldSize | undefined;
  /**
   * Lies over the left edge of the input, which gets a wider padding there so that the text does
   * not run under it.
   */
  icon?: Icon | undefined;
  wrapperClassName?: string | undefined;
  inputClassName?: string | undefined;
}

/** The frame of a single-line text field, with the native input in it. */
export function InputBase({
  type = 'text',
  size = 'sm',
  icon,
  wrapperClassName,
  inputClassName,
  ...native
}: InputBaseProps) {
  // A password starts hidden, and each press of the button flips this.
  const [isRevealed, setRevealed] = useState(false);
  // A revealed password is an input of type "text", while any other type stays as given. Spell
  // checking is off for a password in both states, because the browser treats the revealed one as
  // ordinary text.
  const isPassword = type === 'password';
  return (
    <Group
      role="presentation"
      className={classNames('group relative', frameLook, textFocusLook, frameSize[size], wrapperClassName)}
    >
      {icon && <span className="pointer-events-none absolute left-2.5 text-faint">{renderIcon(icon)}</span>}
      <AriaInput
        {...present(native)}
        {...(isPassword && { spellCheck: false })}
        type={isPassword && isRevealed ? 'text' : type}
        data-uui-control
        className={classNames(
          'h-full w-full min-w-0 rounded-[inherit] px-2.5 disabled:cursor-not-allowed',
          icon && 'pl-8',
          inputClassName,
        )}
      />
      {isPassword ? (
        <Button
          aria-label="Toggle password visibility"
          onPress={() => setRevealed(!isRevealed)}
          className="mr-1 flex size-6 shrink-0 items-center justify-center rounded-control text-faint data-hovered:bg-hover data-hovered:text-normal"
        >
          {renderIcon(isRevealed ? EyeOff : Eye)}
        </Button>
      ) : (
        <Info aria-hidden className="mr-2.5 hidden size-4 shrink-0 text-bad group-data-invalid:block" />
      )}
    </Group>
  );
}
