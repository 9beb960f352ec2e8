/*
 * Checks how `ModalBase` handles focus, keys and closing, by rendering real dialogs and acting on
 * them as a user would. Most tests open one dialog through `show` and read back the focused
 * element or the spies it returns. Two small components with state cover what a single dialog
 * cannot: dialogs stacked on each other, and one that follows another.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { type ReactNode, useState } from 'react';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { ComboBox } from '../fields/ComboBox';
import { ModalBase, type ModalBaseProps } from './ModalBase';

// The queries look at the whole document, so a dialog left over from one test would turn up in the
// next.
afterEach(cleanup);

const { keyboard } = userEvent;
/**
 * The label wins over the text. With the focus on the body this gives the text of the whole page,
 * so a lost focus fails the comparison.
 */
const focusedName = () => document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent;
const dialogs = () => screen.queryAllByRole('dialog').map(dialog => dialog.querySelector('h2')?.textContent);

/**
 * Opens a dialog whose defaults give way to `props`, and those to the argument of `update`.
 * `update` draws into the same tree, so the dialog keeps its state between the two. The returned
 * spies see nothing if `props` replaces `onClose` or `onSubmit`.
 */
function show(body: ReactNode, props: Partial<ModalBaseProps> = {}) {
  const onClose = vi.fn();
  const onSubmit = vi.fn();
  const draw = (more: Partial<ModalBaseProps>) => (
    <ModalBase
      modalTitle="Export"
      isVisible
      onClose={onClose}
      onSubmit={onSubmit}
      content={() => body}
      footer={() => null}
      {...props}
      {...more}
    />
  );
  const { rerender } = render(draw({}));
  return { onClose, onSubmit, update: (more: Partial<ModalBaseProps>) => rerender(draw(more)) };
}

// The cases follow the order of choice in `focusFirst`: a marked element, then the first control
// that is not the close button, then the close button. In the marked area, View comes first in the
// document, yet Name wins because the mark lies on the div around it. The hidden case needs an
// inline style, since `isHidden` reads the `style` of the elements and not the computed one.
test.each([
  { case: 'the close button when there is nothing else', body: <p>Done</p>, focused: 'Close Export' },
  { case: 'the first control', body: <input aria-label="File" />, focused: 'File' },
  {
    case: 'the marked element',
    body: (
      <>
        <input aria-label="File" />
        <button type="button" data-autofocus="">
          Go
        </button>
      </>
    ),
    focused: 'Go',
  },
  {
    case: 'the first control of a marked area',
    body: (
      <>
        <button type="button">View</button>
        <div data-autofocus="">
          <p>Name</p>
          <input aria-label="Name" />
        </div>
      </>
    ),
    focused: 'Name',
  },
  {
    case: 'no marked element that is disabled or hidden',
    body: (
      <>
        <input aria-label="Off" data-autofocus="" disabled />
        <div style={{ display: 'none' }}>
          <input aria-label="Out of sight" data-autofocus="" />
        </div>
        <input aria-label="File" />
      </>
    ),
    focused: 'File',
  },
])('opening focuses $case', ({ body, focused }) => {
  show(body);
  expect(focusedName()).toBe(focused);
});

// The text is typed in two parts with a press before each. Had either press taken the focus away,
// "a." or "json" would be missing from the value.
test('a press beside the fields or on a disabled button leaves the keyboard where it was', async () => {
  show(
    <>
      <p>The file is new.</p>
      <input aria-label="File" />
      <button type="button" disabled>
        Save
      </button>
    </>,
  );
  await userEvent.click(screen.getByLabelText('File'));
  await userEvent.click(screen.getByText('The file is new.'));
  await keyboard('a.');
  await userEvent.click(screen.getByText('Save'));
  await keyboard('json');
  expect(screen.getByLabelText('File')).toHaveProperty('value', 'a.json');
});

// This is the exception for a combobox in `keepFocus`: giving the focus back to the field would
// open the list again that the press has just closed.
test('a press beside a field with suggestions closes their list for good', async () => {
  show(
    <>
      <p>The file is new.</p>
      <ComboBox aria-label="File" options={[{ value: 'a', label: 'a.json' }]} value="" onChange={() => {}} />
    </>,
  );
  await userEvent.click(screen.getByLabelText('File'));
  expect(screen.queryByRole('listbox')).toBeTruthy();
  await userEvent.click(screen.getByText('The file is new.'));
  expect(screen.queryByRole('listbox')).toBeNull();
});

// After the second press the row itself has the focus, which is neither the body nor a dialog, so
// `keepFocus` must not hand it back to Remove.
test('a press on a row gives it the keyboard, also after one on its button', async () => {
  show(
    <div role="treeitem" tabIndex={-1} aria-label="Entry">
      <span>"value"</span>
      <button type="button">Remove</button>
    </div>,
  );
  await userEvent.click(screen.getByText('Remove'));
  await userEvent.click(screen.getByText('"value"'));
  expect(focusedName()).toBe('Entry');
});

// The header stands before the content, so File is the last stop and the very first Tab already
// has to wrap round to the close button.
test('Tab stays inside, in both directions', async () => {
  show(<input aria-label="File" />);
  await userEvent.tab();
  expect(focusedName()).toBe('Close Export');
  await userEvent.tab();
  expect(focusedName()).toBe('File');
  await userEvent.tab({ shift: true });
  expect(focusedName()).toBe('Close Export');
});

describe('while busy', () => {
  test('neither the close button, Escape nor Enter does anything', async () => {
    const { onClose, onSubmit } = show(<input aria-label="File" />, { isBusy: true });
    await userEvent.click(screen.getByRole('button', { name: 'Close Export' }));
    await keyboard('{Escape}{Enter}');
    expect(onClose).not.toHaveBeenCalled();
    expect(onSubmit).not.toHaveBeenCalled();
  });

  test('the close button can be given back, Escape cannot', async () => {
    // Escape comes first and is checked at once, so the single call counted at the end can only
    // come from the button.
    const { onClose } = show(<input aria-label="File" />, { isBusy: true, allowCloseWhileBusy: true });
    await keyboard('{Escape}');
    expect(onClose).not.toHaveBeenCalled();
    await userEvent.click(screen.getByRole('button', { name: 'Close Export' }));
    expect(onClose).toHaveBeenCalledOnce();
  });
});

// Only single-line fields submit. `{Shift>}` holds Shift down while Enter is pressed, which is why
// the second text row expects no call.
test.each([
  { name: 'text', control: <input aria-label="Field" />, keys: '{Enter}', submits: true },
  { name: 'number', control: <input aria-label="Field" type="number" />, keys: '{Enter}', submits: true },
  { name: 'text', control: <input aria-label="Field" />, keys: '{Shift>}{Enter}', submits: false },
  { name: 'check box', control: <input aria-label="Field" type="checkbox" />, keys: '{Enter}', submits: false },
  { name: 'text area', control: <textarea aria-label="Field" />, keys: '{Enter}', submits: false },
  { name: 'select', control: <select aria-label="Field" />, keys: '{Enter}', submits: false },
])('$keys in a $name field: submits is $submits', async ({ control, keys, submits }) => {
  const { onSubmit } = show(control);
  await keyboard(keys);
  expect(onSubmit).toHaveBeenCalledTimes(submits ? 1 : 0);
});

test('Enter in a form submits the form in place of the dialog', async () => {
  // `preventDefault` stops the browser's own submission, which would try to leave the page. A form
  // with a single text field is submitted by Enter even without a submit button.
  const onFormSubmit = vi.fn((event: { preventDefault(): void }) => event.preventDefault());
  const { onSubmit } = show(
    <form onSubmit={onFormSubmit}>
      <input aria-label="Index" />
    </form>,
  );
  await keyboard('{Enter}');
  expect(onFormSubmit).toHaveBeenCalledOnce();
  expect(onSubmit).not.toHaveBeenCalled();
});

test('text composition keeps its own Enter and Escape', () => {
  const { onClose, onSubmit } = show(<input aria-label="File" />);
  // The events are fired by hand because `isComposing` has to be set on them. During composition
  // these keys accept or cancel the text being composed, so the dialog must leave them alone.
  for (const key of ['Enter', 'Escape']) fireEvent.keyDown(screen.getByRole('textbox'), { key, isComposing: true });
  expect(onClose).not.toHaveBeenCalled();
  expect(onSubmit).not.toHaveBeenCalled();
});

/**
 * Two dialogs side by side in the tree, opened one over the other. Each `onClose` removes only its
 * own title, so closing "Replace?" turns `['Export', 'Replace?']` into `['Export']`.
 */
function TwoDialogs() {
  const [open, setOpen] = useState<string[]>([]);
  const modal = (title: string, content: ReactNode) => (
    <ModalBase
      modalTitle={title}
      isVisible={open.includes(title)}
      onClose={() => setOpen(open.filter(other => other !== title))}
      content={() => content}
      footer={() => null}
    />
  );
  return (
    <>
      <button type="button" onClick={() => setOpen(['Export'])}>
        Start
      </button>
      {modal(
        'Export',
        <button type="button" onClick={() => setOpen(['Export', 'Replace?'])}>
          Replace
        </button>,
      )}
      {modal('Replace?', <button type="button">Yes</button>)}
    </>
  );
}

// The focus retraces its way: from Yes to Replace, which opened the upper dialog, then to Start,
// which opened the lower one.
test('Escape closes one dialog at a time and the focus goes back each time', async () => {
  render(<TwoDialogs />);
  await userEvent.click(screen.getByText('Start'));
  await userEvent.click(screen.getByText('Replace'));
  expect(dialogs()).toContain('Replace?');
  expect(focusedName()).toBe('Yes');
  await keyboard('{Escape}');
  expect(dialogs()).toEqual(['Export']);
  expect(focusedName()).toBe('Replace');
  await keyboard('{Escape}');
  expect(dialogs()).toEqual([]);
  expect(focusedName()).toBe('Start');
});

test('a focus that was lost still leaves Escape to the topmost dialog', async () => {
  render(<TwoDialogs />);
  await userEvent.click(screen.getByText('Start'));
  await userEvent.click(screen.getByText('Replace'));
  // A key fired on the body passes through neither dialog element, so a listener on the dialogs
  // alone would miss it.
  fireEvent.keyDown(document.body, { key: 'Escape' });
  expect(dialogs()).toEqual(['Export']);
});

/**
 * The two dialogs leave in different ways: First stays mounted with `isVisible` false, while
 * Second is removed from the tree at step 3 without ever being drawn as closed.
 */
function Steps() {
  const [step, setStep] = useState(0);
  const next = (label: string) => (
    <button type="button" onClick={() => setStep(step + 1)}>
      {label}
    </button>
  );
  const rest = { onClose: vi.fn(), footer: () => null };
  return (
    <>
      {next('Start')}
      <ModalBase {...rest} modalTitle="First" isVisible={step === 1} content={() => next('On')} />
      {step === 2 && <ModalBase {...rest} modalTitle="Second" isVisible content={() => next('End')} />}
    </>
  );
}

// Second was opened from On, which has gone with First by the time End is pressed. The focus
// therefore has to skip it and go on to Start, the next element in the trail that can take it.
test('the focus finds its way back past a dialog that has gone, also when the next one leaves the page', async () => {
  render(<Steps />);
  for (const label of ['Start', 'On', 'End']) await userEvent.click(screen.getByText(label));
  expect(dialogs()).toEqual([]);
  expect(focusedName()).toBe('Start');
});

// The second `content` would record a call with undefined if the window were drawn again. It
// isn't, because the comparison given to `memo` reports equal props whenever the next `isVisible`
// is false. The `?.` keeps such a call from throwing, so that the assertion is what fails.
test('while it closes it shows what it showed, though the owner has cleared it', () => {
  const content = vi.fn((name: string | undefined) => <p>{name?.toUpperCase()}</p>);
  const { update } = show(null, { content: () => content('orders') });
  update({ isVisible: false, content: () => content(undefined) });
  expect(content).not.toHaveBeenCalledWith(undefined);
});

test('every dialog has a title of its own', () => {
  show(null);
  show(null);
  const titles = document.querySelectorAll('[aria-labelledby^="modal-title-"]');
  // Earlier tests have already advanced the counter behind the ids, so only their difference is
  // checked: a shared id would leave one entry in the set.
  expect(new Set([...titles].map(dialog => dialog.getAttribute('aria-labelledby'))).size).toBe(2);
});
