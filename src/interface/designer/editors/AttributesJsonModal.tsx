/*
 * Lets the user edit a value as JSON text and hands the parsed result to saveAttributes. The text
 * is parsed and checked on each render, and an error disables saving, formatting and the change of
 * syntax. For an item in DynamoDB JSON, isTyped tells which of the two syntaxes the text is in,
 * while the checked value has its types in both cases. So save does not need to know the syntax.
 */
import { useState } from 'react';
import { parseLosslessJson } from '../../../shared/values';
import { isRecord } from '../../../shared/values/isRecord';
import { Button, Callout, Checkbox, CodeEditor, ModalBase, ModalFooter } from '../../ui';
import { type DynamoJsonItem, rowFromDynamoJson } from '../model';
import { fromPlainItem, toPlainItem } from './plainItem';

interface AttributesJsonModalProps {
  modalTitle: string;
  initialValue: unknown;
  onClose: () => void;
  saveAttributes: (value: unknown) => void;
  /** Returns what is wrong with the value, as a sentence. */
  validate?: (value: unknown) => string | undefined;
  /** The value is an item in DynamoDB JSON, which the user may also edit without its types. */
  ddbJson?: boolean;
}

/** Edits a value as JSON. What has an error cannot be saved. */
export function AttributesJsonModal(props: AttributesJsonModalProps) {
  const { modalTitle, initialValue, onClose, saveAttributes, validate, ddbJson = false } = props;
  // The initial value is read once; a later change of it does not replace what the user has typed.
  const [text, setText] = useState(() => indented(initialValue));
  const [isTyped, setTyped] = useState(ddbJson);
  // Why the last change of syntax failed. It is kept apart from the error, because the text itself
  // is still valid and can be saved.
  const [refusal, setRefusal] = useState<string>();
  const checked = checkText(text, value => {
    // Without a validate function, any text that parses is accepted.
    if (!ddbJson) return { value, error: validate?.(value) };
    if (!isRecord(value)) return { error: 'An item is a JSON object.' };
    // Plain JSON gets its types here, so the value handed on is a typed item either way.
    const item = isTyped ? (value as DynamoJsonItem) : fromPlainItem(value);
    // It fails on a type that DynamoDB does not know.
    rowFromDynamoJson(item);
    return { value: item };
  });
  const { value, error } = checked;

  function edit(edited: string): void {
    setText(edited);
    // The refusal was about the text before this edit.
    setRefusal(undefined);
  }

  function switchSyntax(): void {
    try {
      // The new text is worked out before any state is set. If toPlainItem throws, as for an item
      // with a string set, the text and the syntax stay as they are and the reason is shown.
      setText(indented(isTyped ? toPlainItem(value as DynamoJsonItem) : value));
      setTyped(!isTyped);
      setRefusal(undefined);
    } catch (failure) {
      setRefusal((failure as Error).message);
    }
  }

  function save(): void {
    // The dialog closes whatever saveAttributes does, so a caller that refuses the value has to
    // tell the user by itself.
    saveAttributes(value);
    onClose();
  }

  // An error in the text goes before an older refusal.
  const problem = error ?? refusal;
  return (
    <ModalBase
      isVisible
      onClose={onClose}
      modalTitle={modalTitle}
      className="h-[calc(100vh-5rem)] sm:w-[min(1100px,calc(100vw-4rem))]"
      noContentOverflow
      content={() => (
        <div className="min-h-0 flex-1">
          <CodeEditor aria-label={modalTitle} language="json" value={text} onChange={edit} />
        </div>
      )}
      footer={() => (
        <ModalFooter
          start={
            <div className="flex flex-wrap items-center gap-3">
              {ddbJson && (
                <Checkbox
                  id="dynamodb-json-toggle"
                  label="Use DynamoDB JSON syntax"
                  isSelected={isTyped}
                  isDisabled={error !== undefined}
                  onChange={switchSyntax}
                />
              )}
              {problem && (
                <Callout tone="danger" role="alert">
                  {problem}
                </Callout>
              )}
            </div>
          }
        >
          <Button isDisabled={error !== undefined} onClick={() => edit(indented(parseLosslessJson(text)))}>
            Format JSON
          </Button>
          <Button variant="accent" isDisabled={error !== undefined} onClick={save}>
            Save
          </Button>
        </ModalFooter>
      )}
    />
  );
}

/**
 * The value can be used when there is no error.
 */
interface CheckedText {
  value?: unknown;
  error?: string | undefined;
}

function checkText(text: string, check: (value: unknown) => CheckedText): CheckedText {
  let value: unknown;
  try {
    value = parseLosslessJson(text);
  } catch {
    return { error: 'Failed to parse JSON!' };
  }
  // Separate from the parsing above: there the user gets one fixed sentence, here the message of
  // the check that failed, such as for an unknown type.
  try {
    return check(value);
  } catch (failure) {
    return { error: (failure as Error).message };
  }
}

function indented(value: unknown): string {
  return JSON.stringify(value, null, 2);
}
