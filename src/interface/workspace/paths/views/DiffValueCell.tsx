/*
 * Draws one side of a compared row as a table cell, with the type of the value before the value
 * itself.
 */
import { attributeTypeOf, displayValue, type LosslessValue } from '../../../../shared/values';

interface DiffValueCellProps {
  /**
   * Undefined alone counts as missing: null, 0 or an empty text still gets its type and value.
   */
  value: LosslessValue | undefined;
  className: string | undefined;
}

export function DiffValueCell({ value, className = '' }: DiffValueCellProps) {
  // Text is quoted, so that "1" cannot be taken for the number 1.
  return (
    <td className={`px-3 py-1 align-baseline ${className}`}>
      {value === undefined ? (
        <em className="text-faint">Missing</em>
      ) : (
        <div className="flex items-baseline gap-2">
          <span className="w-8 shrink-0 text-small text-soft">{attributeTypeOf(value)}</span>
          <span className="min-w-0 whitespace-pre-wrap font-code text-bar wrap-anywhere">
            {typeof value === 'string' ? JSON.stringify(value) : displayValue(value)}
          </span>
        </div>
      )}
    </td>
  );
}
