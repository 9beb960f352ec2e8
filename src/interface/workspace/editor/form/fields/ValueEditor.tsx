import { useState } from 'react';
import { base64ToBytes, coerceNumber, isBinaryTag, type LosslessValue, numberText } from '../../../../../shared/values';
import { goOnToField, keepChoice, NativeSelect } from '../../../../ui';
import type { Direction } from '../itemFormStore';
import { checkNumberText } from '../values/checkNumberText';
import { convertValueKind, kindOfValue, kindsFor, type ValueKind } from '../values/valueKinds';
import { OpenEntry } from './OpenEntry';
import { NumberField, ValueField } from './ValueField';

interface ValueEditorProps {
  currentValue: LosslessValue;
  /** With a direction, the user goes on to the next value, or to the one before. */
  onUpdate: (value: LosslessValue, next?: Direction) => void;
  onCancel: () => void;
}

export function ValueEditor({ currentValue, onUpdate, onCancel }: ValueEditorProps) {
  const [kind, setKind] = useState(() => kindOfValue(currentValue));
  // Stays as it was typed while other kinds are looked at, so that the way back loses nothing.
  const [source, setSource] = useState(currentValue);
  const [numberField, setNumberField] = useState(() => toNumberInput(currentValue));
  const [hasTypedNumber, setHasTypedNumber] = useState(false);
  const isNumber = kind === 'number';
  const { value, error } = isNumber ? checkNumberText(numberField) : readValue(kind, source);

  function chooseKind(chosen: ValueKind) {
    // Nothing else can be turned into these two.
    if (chosen === 'set' || chosen === 'binary') setSource(currentValue);
    // What was typed may be no number, or one with zeros in front.
    if (chosen === 'string' && hasTypedNumber) setSource(numberField);
    setHasTypedNumber(false);
    setNumberField(toNumberInput(source));
    setKind(chosen);
  }

  /** Who types into a field that holds nothing means a text. */
  function change(changed: LosslessValue) {
    setSource(changed);
    setKind(kindOfValue(changed));
  }

  function typeNumber(text: string) {
    setNumberField(text);
    setHasTypedNumber(true);
    setSource(coerceNumber(text) ?? source);
  }

  function save(next?: Direction) {
    if (value !== undefined && !error) onUpdate(value, next);
  }

  return (
    <OpenEntry
      saveLabel="Save value"
      cancelLabel="Cancel value editing"
      canSave={value !== undefined && !error}
      onSave={() => save()}
      onCancel={onCancel}
      onNext={save}
      onLeave={() => save()}
    >
      <NativeSelect
        aria-label="Value type"
        className="w-25 shrink-0"
        options={kindsFor(currentValue).map(option => ({ value: option, label: option }))}
        value={kind}
        onChange={(chosen, { target }) => {
          chooseKind(chosen);
          goOnToField(target, { isMarked: source === currentValue });
        }}
        onKeyDown={keepChoice}
        aria-keyshortcuts="Alt+ArrowDown"
        title="Alt+↓ in the field"
      />
      <div className="min-w-0 flex-1">
        {isNumber ? (
          <NumberField text={numberField} error={error} onChange={typeNumber} />
        ) : (
          <ValueField value={value} isUnchanged={value === currentValue} error={error} onChange={change} />
        )}
      </div>
    </OpenEntry>
  );
}

function readValue(kind: ValueKind, source: LosslessValue): { value?: LosslessValue | undefined; error?: string } {
  const value = convertValueKind(kind, source);
  try {
    if (isBinaryTag(value)) base64ToBytes(value.$binary);
    return { value };
  } catch {
    return { value, error: 'Not valid base64 text' };
  }
}

/** Text keeps its digits when it is looked at as a number. */
function toNumberInput(value: LosslessValue): string {
  return numberText(coerceNumber(value) ?? convertValueKind('number', value)) ?? '';
}
