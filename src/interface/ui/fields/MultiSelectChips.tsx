/*
 * Shows the chosen values as chips and adds to them through a ComboBox that offers only what is
 * not chosen yet. The choice belongs to the caller: an addition or removal hands a new array to
 * onChange, and the chips follow once it comes back as value. The search text is kept here and
 * emptied after a pick, so that the next search can begin.
 */
import X from 'lucide-react/icons/x';
import { type KeyboardEvent, type MouseEvent, useState } from 'react';
import { IconButton } from '../actions/IconButton';
import { classNames } from '../classNames';
import { type PassedAttributes, present } from '../passedAttributes';
import { ShortenedName } from '../text/ShortenedName';
import { ComboBox } from './ComboBox';
import { frameLook } from './fieldFrame';
import type { ChoiceOption } from './OptionList';

export interface MultiSelectChipsProps extends PassedAttributes {
  options: readonly ChoiceOption[];
  /** The chosen values, in the order shown; one without an option shows itself. */
  value: readonly string[];
  /**
   * Receives a whole new list; the given one is not changed in place.
   */
  onChange: (value: string[]) => void;
  placeholder?: string | undefined;
  isDisabled?: boolean | undefined;
  className?: string | undefined;
}

/** Several choices from a list, each shown as a chip that can be removed. */
export function MultiSelectChips({
  options,
  value,
  onChange,
  placeholder = 'Add…',
  isDisabled = false,
  'aria-label': name,
  className,
  ...rest
}: MultiSelectChipsProps) {
  const [text, setText] = useState('');
  const without = (removed: string) => value.filter(chosen => chosen !== removed);

  // ComboBox passes undefined when its own choice lapses, which takes no chip away. On a pick it
  // first writes the label into the text and then calls this, so emptying the text has the last
  // word.
  function add(chosen: string | undefined) {
    if (chosen === undefined) return;
    setText('');
    // Chips are keyed by their value, so none may appear twice.
    if (!value.includes(chosen)) onChange([...value, chosen]);
  }

  function removeLast(event: KeyboardEvent) {
    // The key arrives before the field erases anything: with "a" typed, the first Backspace
    // deletes the letter, and the next one turns ["x", "y"] into ["x"].
    if (event.key === 'Backspace' && text === '' && value.length > 0) onChange(value.slice(0, -1));
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset brings a frame and a minimum width of its own
    <div
      {...present({ ...rest, 'aria-label': name })}
      role="group"
      data-disabled={isDisabled || undefined}
      className={classNames(
        frameLook,
        'min-h-8 flex-wrap gap-1 p-1 focus-within:inset-ring-2 focus-within:inset-ring-focus',
        className,
      )}
    >
      {value.map(chosen => {
        const label = options.find(option => option.value === chosen)?.label ?? chosen;
        return (
          <span
            key={chosen}
            title={label}
            className="flex h-6 min-w-0 max-w-56 items-center gap-0.5 rounded-control bg-sunken pr-0.5 pl-2 font-medium text-bar dark:bg-hover"
          >
            <ShortenedName name={label} />
            <IconButton
              icon={<X aria-hidden className="size-3" />}
              label={`Remove ${label}`}
              tooltip={false}
              size="xs"
              className="size-5"
              isDisabled={isDisabled}
              onClick={event => {
                // Has to come while the chip is still there, as a focused button that is removed
                // loses the focus to the page.
                focusNeighbour(event);
                onChange(without(chosen));
              }}
            />
          </span>
        );
      })}
      <ComboBox
        aria-label={name ? `Add to ${name}` : 'Add'}
        options={options.filter(option => !value.includes(option.value))}
        value={text}
        onChange={setText}
        onSelect={add}
        allowsCustomValue={false}
        hideChevron
        placeholder={placeholder}
        isDisabled={isDisabled}
        onKeyDown={removeLast}
        className="min-w-32 flex-1"
        frameClassName="h-6 bg-transparent opacity-100! shadow-none inset-ring-0 data-focus-within:inset-ring-0"
      />
    </div>
  );
}

/** The pressed button leaves with its chip: the focus moves on to another chip, or to the text field after the last. */
function focusNeighbour({ target }: MouseEvent) {
  // The press may land on the icon within the button.
  const button = target instanceof Element && target.closest('button');
  if (!button) return;
  const controls = [...(button.closest('[role="group"]')?.querySelectorAll<HTMLElement>('button, input') ?? [])];
  const position = controls.indexOf(button);
  const [previous, next] = [controls[position - 1], controls[position + 1]];
  // With chips A and B the controls are A, B and the input. Removing A focuses B. Removing B,
  // whose next control is the input, goes back to A. A lone chip has no previous one, so the input
  // gets the focus.
  if (next instanceof HTMLButtonElement || !previous) next?.focus();
  else previous.focus();
}
