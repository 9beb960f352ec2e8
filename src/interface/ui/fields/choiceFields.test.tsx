/*
 * Drives the choice fields as a user would, with clicks and keys, and checks the text in the
 * field, the options on show and the reported calls. Controlled fields sit in small owners that
 * store what is reported, so a test sees the loop from key to report to new text. The mocks record
 * the same reports, and their call lists are compared whole where an extra or doubled report would
 * be a fault. Later tests in the file add up steps on one rendered field, so their order matters.
 */
import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { type ComponentProps, useState } from 'react';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { ModalBase } from '../modal/ModalBase';
import { ComboBox } from './ComboBox';
import { MultiSelectChips } from './MultiSelectChips';
import { NativeSelect } from './NativeSelect';
import { Select } from './Select';

// Unmounts what a test rendered. `screen` searches the whole page, so a field left behind would
// make `getByRole('combobox')` find two and throw.
afterEach(cleanup);

const { click, clear, keyboard, tab, type } = userEvent;
/**
 * Leaves out native `<option>` elements, which have the same role, so that the result holds the
 * entries of the open list in their order. A closed list gives an empty array, not an error.
 */
const shownOptions = () =>
  screen
    .queryAllByRole('option')
    .filter(option => option.tagName !== 'OPTION')
    .map(option => option.textContent);
const field = () => screen.getByRole<HTMLInputElement>('combobox');

type ComboBoxProps = ComponentProps<typeof ComboBox>;

/** A combo box whose owner keeps the text. */
function OwnedComboBox({ value = '', onChange, ...props }: ComboBoxProps) {
  // `value` is just the starting text; a later change of the property would not reach the field.
  const [text, setText] = useState(value);
  const change = (changed: string) => {
    onChange?.(changed);
    setText(changed);
  };
  // The owner's `value` and `onChange` come after the spread so that they win, while a test may
  // still replace the `aria-label`.
  return <ComboBox aria-label="Attribute" {...props} value={text} onChange={change} />;
}

function showComboBox(props: Partial<ComboBoxProps> = {}) {
  const onChange = vi.fn();
  const onSelect = vi.fn();
  // The mocks stand behind the spread: handlers passed in `props` would be overridden, so tests
  // use the returned ones.
  render(<OwnedComboBox options={['createdAt', 'CreatedBy']} {...props} onChange={onChange} onSelect={onSelect} />);
  return { onChange, onSelect };
}

describe('ComboBox', () => {
  // Matching ignores case and accents and looks anywhere in the label: "crèâted" finds both
  // options, and "by" finds "CreatedBy" by its end.
  test.each([
    { text: 'CREATED', shown: ['createdAt', 'CreatedBy'] },
    { text: 'by', shown: ['CreatedBy'] },
    { text: 'crèâted', shown: ['createdAt', 'CreatedBy'] },
    { text: '', shown: ['createdAt', 'CreatedBy'] },
  ])('offers $shown for the text "$text"', async ({ text, shown }) => {
    showComboBox({ value: text });
    await click(field());
    expect(shownOptions()).toEqual(shown);
  });

  test('choosing fills in the label and reports both', async () => {
    const { onChange, onSelect } = showComboBox({ options: [{ value: 'eu', label: 'Europe' }] });
    await click(field());
    await click(screen.getByRole('option', { name: 'Europe' }));
    expect(field().value).toBe('Europe');
    // The two handlers get different things: `onChange` the label that now stands in the field,
    // `onSelect` the option's value. Comparing the whole call lists also proves that each is
    // called once.
    expect([onChange.mock.calls, onSelect.mock.calls]).toEqual([[['Europe']], [['eu']]]);
    expect(shownOptions()).toEqual([]);
  });

  test('a typed text stands, also after a choice, Escape and leaving the field', async () => {
    const { onSelect } = showComboBox();
    await click(field());
    await click(screen.getByRole('option', { name: 'createdAt' }));
    await keyboard('.day');
    // With ".day" behind it the text is no option any more, so the earlier choice is withdrawn by
    // reporting `undefined`.
    expect(onSelect.mock.lastCall).toEqual([undefined]);
    await keyboard('{Escape}');
    await tab();
    expect(field().value).toBe('createdAt.day');
  });

  // Tab and Enter take the first option that starts with the text, so "created" becomes
  // "createdAt". "by" merely occurs inside "CreatedBy" and stands until ArrowDown marks that
  // option. After "created" the first option is marked already, so ArrowDown moves on to the
  // second. Escape closes the list, and Tab then takes nothing. "at" is an option itself and needs
  // no completion.
  test.each([
    { typed: 'created', key: '{Tab}', taken: 'createdAt' },
    { typed: 'CREATEDB', key: '{Enter}', taken: 'CreatedBy' },
    { typed: 'by', key: '{Enter}', taken: 'by' },
    { typed: 'by', key: '{ArrowDown}{Enter}', taken: 'CreatedBy' },
    { typed: 'created', key: '{ArrowDown}{Enter}', taken: 'CreatedBy' },
    { typed: 'created', key: '{Escape}{Tab}', taken: 'created' },
    { typed: 'at', key: '{Tab}', options: ['createdAt', 'at'], taken: 'at' },
    { typed: '', key: '{Tab}', taken: '' },
  ])('"$typed" and $key give "$taken"', async ({ typed, key, taken, ...props }) => {
    // `props` holds `options` for the one case that brings its own; the others use the default
    // pair.
    showComboBox(props);
    await click(field());
    await keyboard(typed + key);
    expect(field().value).toBe(taken);
  });

  test('without custom values the field goes back to the chosen option', async () => {
    showComboBox({ allowsCustomValue: false });
    await type(field(), 'nothing');
    await tab();
    expect(field().value).toBe('');
    await click(field());
    await click(screen.getByRole('option', { name: 'CreatedBy' }));
    // "nothing" matches no option, so leaving the field must bring back the choice made just
    // before, "CreatedBy".
    await type(field(), 'nothing');
    await tab();
    expect(field().value).toBe('CreatedBy');
  });
});

describe('a searchable Select', () => {
  const regions = ['eu-west-1', 'us-east-1', 'us-west-2'].map(name => ({ value: name, label: name.toUpperCase() }));
  // The value is fixed by the caller and a report changes nothing, so a new value needs a
  // `rerender`.
  const select = (value: string, onChange = vi.fn()) => (
    <Select isSearchable aria-label="Region" options={regions} value={value} onChange={onChange} />
  );

  test('shows the label of its value, whatever was typed', async () => {
    const { rerender } = render(select('unknown'));
    expect(field().value).toBe('');
    rerender(select('us-east-1'));
    expect(field().value).toBe('US-EAST-1');
    // Tries both ways out of a half-typed search. Since the value stays "us-east-1" throughout,
    // its label must return whatever was typed or reported.
    for (const leave of [() => keyboard('{Escape}'), tab]) {
      await clear(field());
      await type(field(), 'west');
      await leave();
      expect(field().value).toBe('US-EAST-1');
    }
  });

  test('offers everything until the user types, then reports the value of the choice', async () => {
    const onChange = vi.fn();
    render(select('us-east-1', onChange));
    await click(field());
    // The field shows the label of its value, which is no search yet; filtering by it would leave
    // one option of the three.
    expect(shownOptions()).toHaveLength(3);
    await clear(field());
    await type(field(), 'west');
    expect(shownOptions()).toEqual(['EU-WEST-1', 'US-WEST-2']);
    await keyboard('{ArrowDown}{ArrowDown}{Enter}');
    // One call in total: clearing and typing are not reported, and the choice arrives as its
    // value, not as its upper-case label.
    expect(onChange.mock.calls).toEqual([['us-west-2']]);
  });
});

test('a Select opens with the keyboard, finds an option by its letters and passes over disabled ones', async () => {
  const onChange = vi.fn();
  const options = [
    { value: 's', label: 'String' },
    { value: 'b', label: 'Binary', isDisabled: true },
    { value: '', label: 'None' },
  ];
  render(<Select label="Type" options={options} onChange={onChange} data-testid="type" />);
  const trigger = screen.getByRole('button', { name: /Type/ });
  expect([trigger.textContent, trigger.dataset.testid]).toEqual(['Select…', 'type']);
  trigger.focus();
  // The first ArrowDown opens the list at "String", the second passes over the disabled "Binary"
  // to "None", and Enter takes that.
  await keyboard('{ArrowDown}{ArrowDown}{Enter}');
  // The focus comes back to the button some time after the list closes. Without the wait, the next
  // Enter could miss the button and the list would not open again.
  await expect.poll(() => document.activeElement).toBe(trigger);
  await keyboard('{Enter}str{Enter}');
  expect(onChange.mock.calls).toEqual([[''], ['s']]);
});

test('a NativeSelect is bound to its label and reports the value with the event', async () => {
  const onChange = vi.fn();
  const options = [
    { value: '=', label: 'equals' },
    { value: '<', label: 'less than' },
  ];
  render(<NativeSelect label="Operator" options={options} value="=" onChange={onChange} />);
  const select = screen.getByLabelText('Operator');
  // No id is given, so the field has to make one; the label is tied to the control through it.
  expect(select.id).toMatch(/^native-select-./);
  await userEvent.selectOptions(select, 'less than');
  expect(onChange.mock.lastCall).toEqual(['<', expect.objectContaining({ type: 'change' })]);
});

function Regions({ onChange }: { onChange: (value: string[]) => void }) {
  // "gone" has no option. It must still show as a chip and survive the adding and removing of
  // others.
  const [value, setValue] = useState(['eu', 'gone']);
  const change = (changed: string[]) => {
    onChange(changed);
    setValue(changed);
  };
  const options = ['eu', 'us', 'ap'].map(name => ({ value: name, label: name.toUpperCase() }));
  return <MultiSelectChips aria-label="Regions" options={options} value={value} onChange={change} />;
}

test('MultiSelectChips adds what is picked, again after it was removed, and takes the last chip back', async () => {
  const onChange = vi.fn();
  render(<Regions onChange={onChange} />);
  const input = screen.getByRole<HTMLInputElement>('combobox', { name: 'Add to Regions' });
  await type(input, 'u');
  await click(screen.getByRole('option', { name: 'US' }));
  expect(input.value).toBe('');
  // "EU" and "US" are chosen by now, so "AP" alone is left. The list stays open after a pick and
  // the search text is emptied.
  expect(shownOptions()).toEqual(['AP']);
  // Escape closes the list first; Backspace in the empty input then removes the last chip, "us",
  // which can be picked again afterwards.
  await keyboard('{Escape}{Backspace}');
  await type(input, 'us{ArrowDown}{Enter}{Escape}');
  await tab();
  expect(input.value).toBe('');
  // `flat` takes away the level of the argument lists, leaving one array of values per report.
  expect(onChange.mock.calls.flat()).toEqual([
    ['eu', 'gone', 'us'],
    ['eu', 'gone'],
    ['eu', 'gone', 'us'],
  ]);

  await click(screen.getByRole('button', { name: 'Remove gone' }));
  expect(onChange).toHaveBeenLastCalledWith(['eu', 'us']);
  // The focused button vanishes with its chip, so the focus has to move to the following chip for
  // keyboard users to keep their place.
  expect(document.activeElement).toBe(screen.getByRole('button', { name: 'Remove US' }));
});

test('in a dialog, Escape and Enter go to an open list first', async () => {
  const onClose = vi.fn();
  const onSubmit = vi.fn();
  render(
    <ModalBase
      isVisible
      modalTitle="Filter"
      onClose={onClose}
      onSubmit={onSubmit}
      content={() => <ComboBox aria-label="Attribute" options={['id', 'idle']} />}
      footer={() => null}
    />,
  );
  // Enter takes the suggestion "id" for the typed "i" and closes the list, without submitting the
  // dialog.
  await type(field(), 'i{Enter}');
  expect([field().value, onSubmit.mock.calls.length]).toEqual(['id', 0]);
  // With the list closed, the same key is meant for the dialog.
  await keyboard('{Enter}');
  expect(onSubmit).toHaveBeenCalledOnce();

  // "idl" opens the list again, with "idle" in it. The first Escape closes just the list and keeps
  // the text; the next one closes the dialog.
  await keyboard('l{Escape}');
  expect([field().value, onClose.mock.calls.length]).toEqual(['idl', 0]);
  await keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
});
