import { type ComponentPropsWithRef, createContext, type ReactNode, useContext } from 'react';
import { Label as AriaLabel, type LabelProps as AriaLabelProps } from 'react-aria-components/TextField';
import { classNames } from '../classNames';

interface FieldTextsProps {
  label: ReactNode;
  hint: ReactNode;
  hintId: string;
  isInvalid: boolean;
  isRequired: boolean;
  /** The control. */
  children: ReactNode;
}

const FieldState = createContext({ isInvalid: false, isRequired: false });

/** A control between its label and its hint. */
export function FieldTexts({ label, hint, hintId, isInvalid, isRequired, children }: FieldTextsProps) {
  return (
    <FieldState value={{ isInvalid, isRequired }}>
      {label !== undefined && <Label>{label}</Label>}
      {children}
      {hint && <HintText id={hintId}>{hint}</HintText>}
    </FieldState>
  );
}

export interface LabelProps extends Omit<AriaLabelProps, 'className'> {
  /** Follows the field around it unless given. */
  isRequired?: boolean | undefined;
  className?: string | undefined;
}

export function Label({ isRequired, className, children, ...rest }: LabelProps) {
  const field = useContext(FieldState);
  return (
    <AriaLabel {...rest} className={classNames('self-start font-medium text-normal', className)}>
      {children}
      {(isRequired ?? field.isRequired) && <RequiredMark isInvalid={field.isInvalid} />}
    </AriaLabel>
  );
}

/** The star after the label of a field that must be filled in. */
export function RequiredMark({ isInvalid = false }: { isInvalid?: boolean }) {
  return (
    <span aria-hidden className={isInvalid ? 'text-bad' : 'text-accent-soft'}>
      {' *'}
    </span>
  );
}

export interface HintTextProps extends ComponentPropsWithRef<'span'> {
  /** Follows the field around it unless given. */
  isInvalid?: boolean | undefined;
  size?: 'sm' | 'md' | undefined;
}

/** The line under a field. */
export function HintText({ isInvalid, size = 'sm', className, ...rest }: HintTextProps) {
  const field = useContext(FieldState);
  return (
    <span
      {...rest}
      className={classNames(
        'wrap-anywhere',
        size === 'sm' ? 'text-small' : 'text-bar',
        (isInvalid ?? field.isInvalid) ? 'text-bad' : 'text-faint',
        className,
      )}
    />
  );
}
