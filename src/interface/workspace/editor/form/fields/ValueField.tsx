/*
 * Picks the field that suits the value at hand: a text area, a switch, a base64 input, or a view
 * of a collection that is only read. Neither component keeps a draft, so what is typed goes out
 * through onChange and comes back as a prop. Numbers have a field apart, which works on the typed
 * text, because half a number such as "-" is no value yet.
 */
import { isBinaryTag, type LosslessValue } from '../../../../../shared/values';
import { GrowingTextArea, Input, Toggle } from '../../../../ui';
import { ValueView } from '../rows/ValueView';
import { ValuePreview } from './ValuePreview';

const plainTyping = { autoComplete: 'off', spellCheck: false } as const;

interface NumberFieldProps {
  text: string;
  error: string | undefined;
  onChange: (text: string) => void;
}

export function NumberField({ text, error, onChange }: NumberFieldProps) {
  return (
    <Input
      aria-label="Value"
      value={text}
      onChange={onChange}
      isInvalid={error !== undefined}
      hint={error && <span role="alert">{error}</span>}
      inputProps={{ inputMode: 'decimal', ...plainTyping }}
    />
  );
}

interface ValueFieldProps {
  value: LosslessValue | undefined;
  /** As it is in the item, with its entries in rows of their own. */
  isUnchanged: boolean;
  error: string | undefined;
  onChange: (value: LosslessValue) => void;
}

/** Edits every value but a number. */
export function ValueField({ value, isUnchanged, error, onChange }: ValueFieldProps) {
  // Null shares the text area and shows as empty. The first character typed is handed on as a
  // string, which is how null becomes a text.
  if (typeof value === 'string' || value === null) {
    const placeholder = value === null ? 'Type to enter a text' : undefined;
    return <GrowingTextArea aria-label="Value" value={value ?? ''} onChange={onChange} placeholder={placeholder} />;
  }
  if (typeof value === 'boolean') {
    return <Toggle label={String(value)} isSelected={value} onChange={onChange} className="py-1.5" />;
  }
  if (isBinaryTag(value)) {
    // The text is wrapped in its tag at every keystroke, even while it is not valid base64; the
    // error prop reports that.
    return (
      <Input
        aria-label="Value"
        value={value.$binary}
        onChange={text => onChange({ $binary: text })}
        isInvalid={error !== undefined}
        hint={error && <span role="alert">{error}</span>}
        inputProps={plainTyping}
      />
    );
  }
  // Undefined ends here, as when the value can't be turned into the chosen kind.
  if (!value) return null;
  // A collection that came from a conversion has no rows in the form yet, so its entries are
  // previewed here.
  if (!isUnchanged) return <ValuePreview value={value} />;
  return (
    <div className="flex h-8 items-center gap-2 pl-1">
      <ValueView value={value} />
    </div>
  );
}
