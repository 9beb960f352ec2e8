/*
 * Swaps the editor for a plain text area that tests can find by its label and type into.
 */
import type { CodeEditorProps } from '../CodeEditor';

interface StandInProps extends Omit<CodeEditorProps, 'onChange'> {
  /**
   * No change event of the editor library exists here, so callers get the text alone.
   */
  onChange?: (text: string) => void;
}

/** Takes the editor's place in tests without a browser, once they call `vi.mock('…/ui/editor/CodeEditor')`. */
export function CodeEditor({
  value,
  onChange,
  options,
  onExecute,
  isExecuteDisabled = false,
  'aria-label': label = 'Editor content',
}: StandInProps) {
  return (
    <textarea
      aria-label={label}
      readOnly={options?.readOnly}
      value={value ?? ''}
      onChange={event => onChange?.(event.target.value)}
      onKeyDown={event => event.key === 'Enter' && event.ctrlKey && !isExecuteDisabled && onExecute?.()}
    />
  );
}
