/*
 * Drives the choice controls as a user would, with clicks and keys on the rendered page, and
 * checks what reaches `onChange`. The callbacks are bare mocks that never feed a new value back,
 * so a control keeps showing what its props say. The exact lists of calls therefore catch both a
 * missing report and a doubled one.
 */
import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, test, vi } from 'vitest';
import { Checkbox } from './Checkbox';
import { RadioGroup } from './RadioGroup';
import { SegmentedControl } from './SegmentedControl';
import { Tabs } from './Tabs';
import { Toggle } from './Toggle';

// `screen` searches the whole document, so a control left over from an earlier test would make the
// `getBy…` queries find two matches and throw.
afterEach(cleanup);

test.each([
  { name: 'Checkbox', Control: Checkbox, role: 'checkbox' },
  { name: 'Toggle', Control: Toggle, role: 'switch' },
])('$name: its label changes it, its hint does not', async ({ Control, role }) => {
  const onChange = vi.fn();
  // `checked` and `isSelected={false}` disagree on purpose: `checked` is merely the default for
  // `isSelected`, so the control must start switched off.
  const { rerender } = render(
    <Control
      id="lazy"
      name="lazy"
      label="Load lazily"
      hint="When you open a region"
      checked
      isSelected={false}
      onChange={onChange}
    />,
  );
  const control = screen.getByRole<HTMLInputElement>(role, {
    name: 'Load lazily',
    description: 'When you open a region',
  });
  expect([control.id, control.name, control.checked]).toEqual(['lazy', 'lazy', false]);

  await userEvent.click(screen.getByText('When you open a region'));
  expect(onChange).not.toHaveBeenCalled();
  await userEvent.click(screen.getByText('Load lazily'));
  expect(onChange.mock.calls).toEqual([[true]]);

  // Without `isSelected`, `checked` now supplies the state. The mock keeps its earlier call, so a
  // total of one means that the read-only click reported nothing.
  rerender(<Control label="Load lazily" checked isReadOnly onChange={onChange} />);
  await userEvent.click(screen.getByText('Load lazily'));
  expect(screen.getByRole<HTMLInputElement>(role).checked).toBe(true);
  expect(onChange).toHaveBeenCalledOnce();
});

test('RadioGroup: the label of an option chooses it, its hint and a disabled option do not', async () => {
  const onChange = vi.fn();
  const options = [
    { value: 'scan', label: 'Scan', hint: 'About 5 minutes' },
    { value: 's3', label: 'S3', isDisabled: true },
  ];
  render(<RadioGroup aria-label="Export method" options={options} onChange={onChange} />);
  await userEvent.click(screen.getByText('About 5 minutes'));
  await userEvent.click(screen.getByText('S3'));
  expect(onChange).not.toHaveBeenCalled();
  await userEvent.click(screen.getByText('Scan'));
  expect(onChange.mock.calls).toEqual([['scan']]);
});

test('SegmentedControl: a disabled or already chosen segment reports nothing', async () => {
  const onChange = vi.fn();
  const options = [
    { value: 'table', 'aria-label': 'Table View', id: 'tableView', testId: 'table' },
    { value: 'json', label: 'JSON' },
    { value: 'sql', label: 'SQL', isDisabled: true },
  ];
  render(<SegmentedControl aria-label="Table view" options={options} value="table" onChange={onChange} />);
  const table = screen.getByRole('radio', { name: 'Table View', checked: true });
  // The element carries the segment's own id, `tableView`, and not its key `table`, which stays
  // readable as `data-value`.
  expect([table.id, table.dataset.value, table.dataset.testid]).toEqual(['tableView', 'table', 'table']);

  await userEvent.click(table);
  await userEvent.click(screen.getByText('SQL'));
  expect(onChange).not.toHaveBeenCalled();
  await userEvent.tab();
  // The arrow must only move the focus. Since `value` stays `table`, an arrow that also chose
  // would report `json` once itself and once more on Enter.
  await userEvent.keyboard('{ArrowRight}{Enter}');
  expect(onChange.mock.calls).toEqual([['json']]);
});

test('Tabs: choosing is up to the user, also when the chosen tab is gone', async () => {
  const onChange = vi.fn();
  const items = ['orders', 'customers', 'sessions'].map(id => ({ id, label: id, testId: `tab-${id}` }));
  const { rerender } = render(<Tabs aria-label="Open tabs" items={items} value="orders" onChange={onChange} />);
  // The value still names `orders`, which is no longer in the list. A tab list that fell back to a
  // neighbour by itself would report it here.
  rerender(<Tabs aria-label="Open tabs" items={items.slice(1)} value="orders" onChange={onChange} />);
  expect(onChange).not.toHaveBeenCalled();
  await userEvent.click(screen.getByTestId('tab-sessions'));
  expect(onChange.mock.calls).toEqual([['sessions']]);
});
