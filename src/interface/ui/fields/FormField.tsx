import type { ComponentPropsWithRef, ReactNode } from 'react';
import { classNames } from '../classNames';
import { HintText, RequiredMark } from './fieldTexts';

export interface FormFieldProps extends ComponentPropsWithRef<'div'> {
  label?: ReactNode;
  /** The id of the control. */
  htmlFor?: string | undefined;
  isRequired?: boolean | undefined;
  hint?: ReactNode;
  /** Takes the place of the hint. */
  error?: ReactNode;
}

/** A row of a form: any control with a label above and a hint or an error beneath. */
export function FormField({
  label,
  htmlFor,
  isRequired = false,
  hint,
  error,
  className,
  children,
  ...rest
}: FormFieldProps) {
  return (
    <div
      {...rest}
      data-invalid={error ? true : undefined}
      className={classNames('flex min-w-0 flex-col gap-1.5', className)}
    >
      {label !== undefined && (
        <label htmlFor={htmlFor} className="self-start font-medium text-normal">
          {label}
          {isRequired && <RequiredMark />}
        </label>
      )}
      {children}
      {error ? (
        <HintText role="alert" isInvalid>
          {error}
        </HintText>
      ) : (
        hint && <HintText isInvalid={false}>{hint}</HintText>
      )}
    </div>
  );
}

/** A row of attached controls that look like one. */
export function InputGroup({ className, ...rest }: ComponentPropsWithRef<'div'>) {
  return <div {...rest} className={classNames('flex min-w-0', className)} />;
}
