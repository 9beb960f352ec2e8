import type { WidgetProps } from '@rjsf/utils';
import { useEffect, useEffectEvent, useState } from 'react';
import { canonicalNumber, NUMBER_PATTERN } from '../../../../../shared/values';
import { CodeEditor, formWidgets, GrowingTextArea, Input, PanelFrame } from '../../../../ui';
import { jsonEditorOptions } from '../jsonEditorOptions';

/** An empty text is a value here. Only so is a number that is still to be typed told from it. */
function TextWidget(props: WidgetProps) {
  const { schema, id, label, value = '', rawErrors = [], onChange } = props;
  const isMissing = schema.type === 'string' && props.value === undefined;
  const fill = useEffectEvent(() => onChange(''));
  useEffect(() => {
    if (isMissing) fill();
  }, [isMissing]);
  if (schema.type !== 'string') return <NumberWidget {...props} />;
  return (
    <GrowingTextArea
      id={id}
      aria-label={label}
      value={value}
      onChange={text => onChange(text)}
      isInvalid={rawErrors.length > 0}
    />
  );
}

/** Tells the number while it is typed, so that the code follows, and nothing moves once the field is left. */
function NumberWidget({ id, name, label, value, onChange }: WidgetProps) {
  const [typed, setTyped] = useState('');
  const text = readNumber(typed) === value ? typed : String(value ?? '');
  const isWrong = text.trim() !== '' && value === undefined;
  return (
    <Input
      id={id}
      name={name}
      aria-label={label}
      value={text}
      onChange={changed => {
        setTyped(changed);
        onChange(readNumber(changed));
      }}
      isInvalid={isWrong}
      hint={isWrong && (NUMBER_PATTERN.test(text.trim()) ? 'Enter a number with fewer digits' : 'Enter a number')}
      inputProps={{ inputMode: 'decimal', autoComplete: 'off' }}
    />
  );
}

/** Nothing unless a double keeps every digit. */
function readNumber(text: string): number | undefined {
  const $number = text.trim();
  const double = Number($number);
  if (!NUMBER_PATTERN.test($number) || !Number.isFinite(double)) return undefined;
  return canonicalNumber(double) === canonicalNumber({ $number }) ? double : undefined;
}

function JsonEditor({ value, onChange, label }: WidgetProps) {
  return (
    <PanelFrame className="h-56">
      <CodeEditor
        aria-label={label}
        language="json"
        value={typeof value === 'string' ? value : ''}
        onChange={text => onChange(text)}
        options={{ ...jsonEditorOptions, lineNumbers: 'off' }}
      />
    </PanelFrame>
  );
}

/** The controls of a form whose values are written into a table. */
export const valueWidgets = { ...formWidgets, TextWidget, jsonEditor: JsonEditor };
