/*
 * Drives ConnectionGate through a fake platform, which controls when the connection is ready, and
 * through window events sent as the browser's side would send them. Each test opens the gate
 * first, so the listeners are in place before anything is announced. The checks read only what the
 * user would see: texts, dialog headings and the answers handed back.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { createFakePlatform } from '../../../../../test/support/fakePlatform';
import { type Platform, setPlatform } from '../../../platform';
import { ConnectionGate } from './ConnectionGate';

const announce = (name: string, detail: unknown) =>
  act(() => window.dispatchEvent(new CustomEvent(`sorvanta:${name}`, { detail })));
const dialogs = () => screen.queryAllByRole('dialog').map(dialog => dialog.querySelector('h2')?.textContent);

/**
 * The platform is set before rendering, because the gate reads its kind for the first state and
 * calls ready() once mounted.
 */
async function openGate(replacements: Partial<Platform> = {}) {
  const fake = createFakePlatform({ kind: 'browser', ...replacements });
  setPlatform(fake);
  await act(async () => render(<ConnectionGate>The program</ConnectionGate>));
  return fake;
}

test('the window waits for its connection, and says why there is none', async () => {
  // Holds the reject function once the gate has called ready(), so the test decides when the
  // connection fails.
  let refuse = (_reason: Error) => {};
  await openGate({
    ready: () =>
      new Promise((_resolve, reject) => {
        refuse = reject;
      }),
  });
  expect(screen.getByText('Connecting to Sorvanta...')).toBeTruthy();
  await act(async () => refuse(new Error('The server does not answer.')));
  expect(screen.getByText('The server does not answer.')).toBeTruthy();
  expect(screen.queryByText('The program')).toBeNull();
});

test('a lost connection cannot be waved away and hides smaller troubles', async () => {
  const fake = await openGate();
  announce('backend-error', 'Too many requests.');
  expect(dialogs()).toEqual(['Could not complete the request']);
  act(() => fake.emit('BROWSER_OPEN_EXTERNAL', { url: 'https://portal.test' }));
  announce('connection', 'The server ended.');
  // Escape would close the other two dialogs; the one for a lost connection ignores it.
  fireEvent.keyDown(document.body, { key: 'Escape' });
  await expect.poll(dialogs).toEqual(['Sorvanta is disconnected']);
});

test('a question for a file is answered once, with a name or with nothing', async () => {
  await openGate();
  const answers: (string | undefined)[] = [];
  const ask = (initial: string) =>
    announce('file-prompt', { label: 'Path', initial, hint: '', resolve: (text?: string) => answers.push(text) });

  ask('first');
  // Replaces the open question, which answers the first with undefined. The new text is blank
  // after trimming, so the Enter below must not add an answer.
  ask('  ');
  expect(answers).toEqual([undefined]);
  const field = screen.getByLabelText<HTMLInputElement>('Path');
  fireEvent.keyDown(field, { key: 'Enter' });
  expect(answers).toHaveLength(1);
  fireEvent.change(field, { target: { value: ' orders.json ' } });
  fireEvent.keyDown(field, { key: 'Enter' });
  expect(answers).toEqual([undefined, 'orders.json']);

  ask('third');
  fireEvent.keyDown(document.body, { key: 'Escape' });
  expect(answers).toEqual([undefined, 'orders.json', undefined]);
});
