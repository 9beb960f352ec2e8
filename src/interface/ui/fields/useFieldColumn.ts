import { useId } from 'react';
import { classNames } from '../classNames';
import { present } from '../passedAttributes';
import type { ColumnProps } from './fieldProps';

/** The properties of a field's outer element (`outer`) and of the texts around its control (`texts`). */
export function useFieldColumn({
  label,
  hint,
  placeholder,
  disabled = false,
  isDisabled = disabled,
  isInvalid = false,
  isRequired = false,
  className,
  id,
  'aria-label': name = label === undefined ? placeholder : undefined,
  'aria-labelledby': labelledBy,
  'aria-describedby': describedBy,
}: ColumnProps) {
  const hintId = useId();
  const descriptions = [hint && hintId, describedBy].filter(Boolean).join(' ') || undefined;
  return {
    outer: {
      ...present({ id, 'aria-label': name, 'aria-labelledby': labelledBy, 'aria-describedby': descriptions }),
      isDisabled: isDisabled || disabled,
      isInvalid,
      isRequired,
      // The caller decides what is valid; the browser's own rules would keep a form from being submitted.
      validationBehavior: 'aria' as const,
      className: classNames('flex min-w-0 flex-col gap-1', className),
    },
    texts: { label, hint, hintId, isInvalid, isRequired },
  };
}
