/*
 * Checks the text and number fields through the rendered page: how they are named and described,
 * what they report, and what they show afterwards. Fields whose value must follow the typing sit
 * in owners that store each report. Line ends are tested directly on `applyTyped`, without a page.
 * The last test pastes into one text area step by step; its selection, the remembered copy and the
 * mocked browser command carry over from one step to the next.
 */
import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { type ComponentProps, useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { rememberCopied } from './copiedText';
import { FormField } from './FormField';
import { GrowingTextArea } from './GrowingTextArea';
import { Input } from './Input';
import { applyTyped } from './lineEnds';
import { NumberInput } from './NumberInput';
import { TextArea } from './TextArea';

afterEach(cleanup);

test('the placeholder names a field that has no other name', () => {
  render(
    <>
      <Input placeholder="Filter tables" />
      <Input placeholder="orders" label="Table" />
      <TextArea placeholder="orders" aria-label="Notes" />
    </>,
  );
  expect(screen.getAllByRole<HTMLInputElement>('textbox').map(({ placeholder }) => placeholder)).toEqual([
    'Filter tables',
    'orders',
    'orders',
  ]);
  // `getByRole` throws when it finds nothing, so the loop needs no `expect`. "Table" and "Notes"
  // show that a label or an `aria-label` goes before the placeholder "orders".
  for (const name of ['Filter tables', 'Table', 'Notes']) screen.getByRole('textbox', { name });
});

test('attributes and markers reach the native element, whose hint describes it', () => {
  render(
    <Input
      label="Port"
      hint="1 to 65535"
      data-testid="port"
      isRequired
      inputProps={{ id: 'port-field', maxLength: 5, 'data-autofocus': '' }}
    />,
  );
  // Finding the input by name and description proves that label and hint are still tied to it
  // although `inputProps` brings its own id.
  const input = screen.getByRole<HTMLInputElement>('textbox', { name: 'Port', description: '1 to 65535' });
  expect(input).toMatchObject({ id: 'port-field', maxLength: 5, ariaRequired: 'true' });
  expect(input.dataset).toMatchObject({ testid: 'port', autofocus: '', uuiControl: 'true' });
});

test('a password shows only while the user wants it', async () => {
  const onChange = vi.fn();
  // The value stays "abc" because no owner stores the report, so typing "d" reports "abcd" while
  // the property is unchanged.
  render(<Input type="password" aria-label="Secret" value="abc" onChange={onChange} isInvalid />);
  // Found by its label, since a password input has no `textbox` role.
  const input = screen.getByLabelText<HTMLInputElement>('Secret');
  const toggle = screen.getByRole('button', { name: 'Toggle password visibility' });
  expect(input.type).toBe('password');
  await userEvent.click(toggle);
  expect(input.type).toBe('text');
  await userEvent.type(input, 'd');
  expect(onChange).toHaveBeenLastCalledWith('abcd');
  await userEvent.click(toggle);
  expect(input.type).toBe('password');
});

test('an error takes the place of the hint and is announced', () => {
  const row = (error?: string) => (
    <FormField label="Name" htmlFor="name" hint="As you like" error={error} data-testid="row">
      <Input id="name" aria-label="Name" />
    </FormField>
  );
  const { rerender } = render(row());
  // Without an error the marker is absent, not "false", so that styles which test for the
  // attribute alone do not apply.
  expect([screen.queryByRole('alert'), screen.getByTestId('row').dataset.invalid]).toEqual([null, undefined]);
  rerender(row('Enter a name.'));
  expect(screen.getByRole('alert').textContent).toBe('Enter a name.');
  expect(screen.getByTestId('row').dataset.invalid).toBe('true');
  expect(screen.queryByText('As you like')).toBeNull();
});

type NumberInputProps = ComponentProps<typeof NumberInput>;

/** A number field whose owner keeps the number. */
function OwnedNumberInput({ value: initial, onChange, ...props }: NumberInputProps) {
  // Just the starting number; from then on the state decides what the field shows.
  const [value, setValue] = useState(initial);
  const change = (changed: number) => {
    onChange?.(changed);
    setValue(changed);
  };
  return <NumberInput aria-label="Count" {...props} value={value} onChange={change} />;
}

function showNumber(props: NumberInputProps) {
  const onChange = vi.fn();
  render(<OwnedNumberInput {...props} onChange={onChange} />);
  return { onChange, input: screen.getByLabelText<HTMLInputElement>('Count') };
}

// Each case starts at 100 and ends in a single report, made when the field is left and not for
// each digit. With step 10 a typed 15 stays 15, whereas 0 below a minimum of 2 becomes 2. An
// emptied field reports `NaN`, which `toEqual` holds equal to itself.
test.each([
  { fault: 'jumps to the nearest step', typed: '15', props: { minValue: 0, step: 10 }, reported: 15, shown: '15' },
  { fault: 'goes below the minimum', typed: '0', props: { minValue: 2 }, reported: 2, shown: '2' },
  { fault: 'groups or cuts digits', typed: '12345.678901', props: {}, reported: 12345.678901, shown: '12345.678901' },
  { fault: 'reads an emptied field as 0', typed: '{Delete}', props: {}, reported: Number.NaN, shown: '' },
])('a typed number never $fault', async ({ typed, props, reported, shown }) => {
  const { onChange, input } = showNumber({ value: 100, ...props });
  // The triple click selects the whole number, so the keys replace it instead of adding to it.
  await userEvent.tripleClick(input);
  await userEvent.keyboard(typed);
  await userEvent.tab();
  expect(onChange.mock.calls).toEqual([[reported]]);
  expect(input.value).toBe(shown);
});

test('the steppers stay within the bounds', async () => {
  const { onChange, input } = showNumber({ value: 11, minValue: 1, step: 10 });
  const decrease = screen.getByRole<HTMLButtonElement>('button', { name: 'Decrease' });
  await userEvent.click(decrease);
  // 11 less the step of 10 is exactly the minimum of 1, so there is no further step down.
  expect(decrease.disabled).toBe(true);
  await userEvent.click(screen.getByRole('button', { name: 'Increase' }));
  await userEvent.type(input, '{ArrowUp}');
  // From 1 the button leads to 11 and the arrow key to 21; both use the same step.
  expect(onChange.mock.calls.flat()).toEqual([1, 11, 21]);
});

// The second text is what a text area would hold, with line feeds alone; the third must keep the
// line ends that were not touched. In the second case the change begins in the line that ends with
// a line feed, so "new" gets one too. In the fifth the new line end comes after the last one there
// is, and copies that: a carriage return with a line feed.
test.each([
  ['a\r\nb\nc\rd', 'a\nb\nC\nd', 'a\r\nb\nC\rd'],
  ['a\r\nb\nc', 'a\nnew\nb\nc', 'a\r\nnew\nb\nc'],
  ['a\nb\r\nc', 'ac', 'ac'],
  ['a\r\n\nb', 'a\nb', 'a\r\nb'],
  ['a\r\nb', 'a\nb\n', 'a\r\nb\r\n'],
  ['', 'a\nb', 'a\nb'],
])('in %j, typing %j gives %j', (text, typed, result) => {
  expect(applyTyped(text, typed)).toBe(result);
});

function OwnedTextArea() {
  const [text, setText] = useState('');
  return <GrowingTextArea aria-label="Value" value={text} onChange={setText} />;
}

test('a text of several lines can be pasted, and only Shift+Enter begins a line', async () => {
  const onEnter = vi.fn();
  // Counts the Enter keys that leave the text area without Shift, as a surrounding form would see
  // them.
  render(
    <form onKeyDown={event => event.key === 'Enter' && !event.shiftKey && onEnter()}>
      <OwnedTextArea />
    </form>,
  );
  await userEvent.click(screen.getByRole('textbox'));
  await userEvent.paste('a\nb');
  await userEvent.keyboard('{Enter}{Shift>}{Enter}{/Shift}c');
  expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('a\nb\nc');
  expect(onEnter).toHaveBeenCalledTimes(1);

  // The tests' page lacks the command.
  document.execCommand = vi.fn(() => true);
  // The caret stands behind other text, so the paste does not replace the whole content and keeps
  // its line end; the command is not needed.
  await userEvent.paste('a line\n');
  expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('a\nb\nca line\n');
  expect(document.execCommand).not.toHaveBeenCalled();
  // With everything selected, a paste stands for the whole value and gets tidied. The mocked
  // command reports success but inserts nothing, so text and selection stay as they are for the
  // pastes that follow.
  screen.getByRole<HTMLTextAreaElement>('textbox').select();
  rememberCopied('"C-1"', 'C-1');
  for (const text of ['"C-1"', 'C-2 ', 'a cell\r\n', '"quoted"\n', '"two\n""lines"""\n']) await userEvent.paste(text);
  // The remembered copy gives its plain text, and "C-2" loses the blank behind it. A single cell
  // loses its final line end; its quotes stay when it has one line, but are undone when it has
  // two, where doubled quotes become single ones.
  const cells = ['C-1', 'C-2', 'a cell', '"quoted"', 'two\n"lines"'];
  // A value of Sorvanta's own is pasted as it is.
  rememberCopied('C-3 ', 'C-3 ');
  await userEvent.paste('C-3 ');
  await userEvent.clear(screen.getByRole('textbox'));
  await userEvent.type(screen.getByRole('textbox'), 'C-4 ');
  screen.getByRole<HTMLTextAreaElement>('textbox').select();
  // A copy made in the field itself is remembered as well, so "C-4 " keeps the blank that "C-2 "
  // lost.
  await userEvent.copy();
  await userEvent.paste('C-4 ');
  // Exactly the five tidied texts went through the command; the two texts that were pasted
  // unchanged left no call.
  expect(vi.mocked(document.execCommand).mock.calls).toEqual(cells.map(text => ['insertText', false, text]));
});
