/*
 * Turns a value into a short display by testing its kind step by step: collections first, then
 * text, booleans, binary data and numbers, with null as what remains. Collections show just their
 * kind and entry count. The views only read the value; switching a boolean is left to the caller's
 * callback, and links are opened through the platform's shell.
 */
import { isBinaryTag, type LosslessValue, numberText } from '../../../../../shared/values';
import { platform } from '../../../../platform';
import { notifyError } from '../../../../state/Notifications';
import { Badge, firstClick, ToggleBase } from '../../../../ui';
import { type Collection, collectionOf } from '../values/collections';

/** The rest of a long text shows when it is edited. */
const MAX_LENGTH = 1000;

const collectionNames = { object: 'Object', array: 'Array', set: 'Set' };

interface ValueViewProps {
  value: LosslessValue;
  /** Lets the user switch between true and false. */
  onSwitch?: () => void;
}

/** A value on one line. What an object or a list holds has lines of its own. */
export function ValueView({ value, onSwitch }: ValueViewProps) {
  const collection = collectionOf(value);
  if (collection) return <CollectionView {...collection} />;
  if (typeof value === 'string') return <StringValueView text={value} />;
  if (typeof value === 'boolean') return <BooleanValueView value={value} onSwitch={onSwitch} />;
  if (isBinaryTag(value)) return <BinaryValueView base64={value.$binary} />;
  // Numbers may be plain or tagged, and numberText gives the text for both. No text at this point
  // means null.
  const number = numberText(value);
  return number === undefined ? (
    <span className="text-type-missing italic">null</span>
  ) : (
    <NumberValueView text={number} />
  );
}

function CollectionView({ kind, entries }: Collection) {
  return (
    <>
      <ValueBadge>{collectionNames[kind]}</ValueBadge>
      <span className="text-faint">{`${entries.length} ${entries.length === 1 ? 'entry' : 'entries'}`}</span>
    </>
  );
}

function ValueBadge({ children }: { children: string }) {
  return (
    <Badge pill={false} className="normal-case tracking-normal">
      {children}
    </Badge>
  );
}

function NumberValueView({ text }: { text: string }) {
  return <span className="text-type-number tabular-nums wrap-anywhere">{text}</span>;
}

function StringValueView({ text }: { text: string }) {
  // A text of 1200 characters shows its first 1000 and an ellipsis. Only the display is cut: the
  // address test and the link below use the full text.
  const shown = text.length > MAX_LENGTH ? `${text.slice(0, MAX_LENGTH)}…` : text;
  if (isWebAddress(text)) {
    return (
      <a
        href={text}
        // The tree takes one place in the Tab order.
        tabIndex={-1}
        className="line-clamp-3 text-accent-soft wrap-anywhere hover:underline"
        onClick={event => {
          // Without this the click would also follow the href inside the app's own window.
          event.preventDefault();
          platform.shell.openExternal(text).catch(error => notifyError(error, 'Could not open the link'));
        }}
      >
        {shown}
      </a>
    );
  }
  return <span className="line-clamp-3 whitespace-pre-wrap wrap-anywhere">{`"${shown}"`}</span>;
}

/** Other addresses could start programs. */
function isWebAddress(text: string): boolean {
  return /^https?:\/\/\S+$/i.test(text) && URL.canParse(text);
}

/**
 * Without onSwitch, as in a preview, just the word true or false is drawn.
 */
function BooleanValueView({ value, onSwitch }: { value: boolean; onSwitch: (() => void) | undefined }) {
  return (
    <span className="flex items-center gap-2 text-type-boolean">
      {onSwitch && (
        <button
          type="button"
          role="switch"
          aria-checked={value}
          aria-label="Switch value"
          // The tree takes one place in the Tab order.
          tabIndex={-1}
          className="flex"
          onClick={firstClick(onSwitch)}
        >
          <ToggleBase isSelected={value} />
        </button>
      )}
      {String(value)}
    </span>
  );
}

/**
 * Shows the base64 text as stored, without decoding it. The slice limits how much text enters the
 * page, and the truncate class fits that to one line.
 */
function BinaryValueView({ base64 }: { base64: string }) {
  return (
    <>
      <ValueBadge>Binary</ValueBadge>
      <span className="truncate font-code text-bar text-soft">{base64.slice(0, MAX_LENGTH)}</span>
    </>
  );
}
