/*
 * Checks the three button components in a rendered document, mostly for what they must not do: act
 * while disabled or busy, lose the focus when their action starts, or take the end of an earlier
 * press for a new one. The other tests follow attributes, links and click events through the
 * wrappers to the element. Each test renders its own tree, which is removed afterwards, so that
 * queries such as `getByRole('button')` find a single match.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, test, vi } from 'vitest';
import { Button } from './Button';
import { IconButton } from './IconButton';
import { UtilityButton } from './UtilityButton';

afterEach(cleanup);

test.each([
  { state: 'isDisabled', props: { isDisabled: true } },
  { state: 'disabled', props: { disabled: true } },
  { state: 'isLoading', props: { isLoading: true } },
])('a button with $state neither acts nor submits its form', async ({ props }) => {
  const onClick = vi.fn();
  // Holds back the form's own submission should the event come after all, so that the test merely
  // counts it.
  const onSubmit = vi.fn((event: { preventDefault(): void }) => event.preventDefault());
  render(
    <form onSubmit={onSubmit}>
      <input aria-label="Name" />
      <Button type="submit" onClick={onClick} {...props}>
        Save
      </Button>
    </form>,
  );
  await userEvent.click(screen.getByRole('button'));
  // Enter in a field submits a form by way of its submit button, without a click by the user. This
  // second route has to be blocked as well.
  await userEvent.type(screen.getByRole('textbox'), 'orders{Enter}');
  expect(onClick).not.toHaveBeenCalled();
  expect(onSubmit).not.toHaveBeenCalled();
});

test('a button that is disabled because its action runs keeps the focus', () => {
  const { rerender } = render(<Button>Save</Button>);
  const button = screen.getByRole<HTMLButtonElement>('button');
  button.focus();
  // Both flags are set on purpose: `isLoading` outweighs `isDisabled`, so the native `disabled`
  // stays off. With it on, the element could not be relied on to keep the focus.
  rerender(
    <Button isLoading isDisabled>
      Save
    </Button>,
  );
  expect([button.disabled, document.activeElement]).toEqual([false, button]);
});

test('attributes of the caller reach the element', () => {
  render(
    <>
      <Button id="save" title="Save all" aria-keyshortcuts="Control+S" data-testid="save" aria-current="page">
        Save
      </Button>
      <IconButton id="filter" icon={<i />} label="Filters" aria-haspopup="menu" aria-busy data-testid="filter" />
    </>,
  );
  const save = screen.getByRole('button', { name: 'Save' });
  // Compares the attributes as they stand on the element. Others, such as `class` and `type`, may
  // be there too.
  expect(Object.fromEntries([...save.attributes].map(({ name, value }) => [name, value]))).toMatchObject({
    id: 'save',
    title: 'Save all',
    'aria-keyshortcuts': 'Control+S',
    'data-testid': 'save',
    'aria-current': 'page',
  });
  const filter = screen.getByRole('button', { name: 'Filters' });
  expect([filter.id, filter.ariaHasPopup, filter.ariaBusy, filter.dataset.testid]).toEqual([
    'filter',
    'menu',
    'true',
    'filter',
  ]);
});

test('a button inside a clickable row can keep the click to itself', () => {
  const onRowClick = vi.fn();
  const onClose = vi.fn();
  render(
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: stands for a row of the program
    <div onClick={onRowClick}>
      <IconButton
        icon={<i />}
        label="Close orders"
        onClick={event => {
          // Works only if `onClick` is given the event that bubbles on to the row, not a
          // substitute for it.
          event.stopPropagation();
          onClose();
        }}
      />
    </div>,
  );
  fireEvent.click(screen.getByRole('button'));
  expect(onClose).toHaveBeenCalledOnce();
  expect(onRowClick).not.toHaveBeenCalled();
});

test('a utility button with an address is a link, which loses its target when disabled', () => {
  const { rerender } = render(<UtilityButton icon={<i />} tooltip="Help" href="#help" title="Opens the help" />);
  expect(screen.getByRole('link', { name: 'Help' }).getAttribute('href')).toBe('#help');
  expect(screen.getByTitle('Opens the help')).toBe(screen.getByRole('link'));
  // Without its `href` the element is no anchor any more, yet it must still be found as a link by
  // role and name.
  rerender(<UtilityButton icon={<i />} tooltip="Help" href="#help" isDisabled />);
  const link = screen.getByRole('link', { name: 'Help' });
  expect([link.getAttribute('href'), link.ariaDisabled]).toEqual([null, 'true']);
});

test.each([
  ['a button', (props: object) => <Button {...props}>Save</Button>],
  ['a button with an icon', (props: object) => <IconButton icon={<i />} label="Save" {...props} />],
])('%s that can be pressed again at once does not take the end of a double-click for a new press', async (_, draw) => {
  const onClick = vi.fn();
  const { rerender } = render(draw({ onClick, isDisabled: true }));
  const button = screen.getByRole('button');
  // The press begins and ends while the button is disabled, and no click is fired by the test
  // itself. Any call of `onClick` would thus come from a click that the press handling adds.
  fireEvent.pointerDown(button, { button: 0, pointerId: 1, pointerType: 'mouse', width: 1, height: 1, detail: 1 });
  fireEvent.pointerUp(button, { button: 0, pointerId: 1, pointerType: 'mouse', width: 1, height: 1, detail: 1 });
  rerender(draw({ onClick }));
  // Such a click would come with a delay. A check right after the rerender would pass even if one
  // was on its way.
  await new Promise(resolve => setTimeout(resolve, 120));
  expect(onClick).not.toHaveBeenCalled();
});
