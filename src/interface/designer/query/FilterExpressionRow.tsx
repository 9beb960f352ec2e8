/*
 * Draws one filter condition as a row: attribute, operator, value and a remove button. It holds no
 * state; each edit hands the parent a copy of the expression with one field replaced.
 */
import X from 'lucide-react/icons/x';
import { ComboBox, IconButton, Input, NativeSelect } from '../../ui';
import { type DesignerFilterExpression, FILTER_OPERATORS } from '../model';

interface FilterExpressionRowProps {
  expression: DesignerFilterExpression;
  /**
   * Suggestions for the name field.
   */
  attributes: readonly string[];
  /**
   * Gets the whole expression, with its id unchanged, since the parent finds the filter to replace
   * by that id.
   */
  onChange: (expression: DesignerFilterExpression) => void;
  onRemove: () => void;
}

export function FilterExpressionRow({ expression, attributes, onChange, onRemove }: FilterExpressionRowProps) {
  const { attributeName, attributeType, attributeValue, operator } = expression;
  // These two operators ask only about presence. The value field disappears, but its text stays in
  // the expression and is back when another operator is chosen.
  const needsValue = operator !== 'Exists' && operator !== 'Not Exists';
  // Files may bring types that nobody knows.
  const operators = Object.hasOwn(FILTER_OPERATORS, attributeType)
    ? FILTER_OPERATORS[attributeType]
    : FILTER_OPERATORS.String;
  // Choosing another attribute leaves `attributeType` alone, so the operators on offer stay the
  // same.
  return (
    <div className="flex max-w-3xl items-center gap-2">
      <ComboBox
        aria-label="Filter attribute name"
        placeholder="Attribute name"
        className="min-w-0 flex-1"
        options={attributes}
        value={attributeName}
        onChange={attributeName => onChange({ ...expression, attributeName })}
      />
      <NativeSelect
        aria-label="Filter operator"
        className="w-36"
        options={operators}
        value={operator}
        onChange={operator => onChange({ ...expression, operator })}
      />
      {needsValue && (
        <Input
          id="value"
          aria-label="Filter attribute value"
          placeholder="Attribute value"
          className="min-w-0 flex-1"
          value={attributeValue}
          onChange={attributeValue => onChange({ ...expression, attributeValue })}
        />
      )}
      <IconButton icon={X} size="xs" label="Remove filter expression" onClick={onRemove} />
    </div>
  );
}
