/*
 * Checks that a link opens at once while the browser counts the user as active, and otherwise only
 * after the user has answered a prompt.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createBrowserPlatform } from './browserPlatform';
import type { FilePromptRequest } from './promptForText';

afterEach(() => vi.unstubAllGlobals());

test.each([
  { moment: 'after a click', isActive: true, questions: 0 },
  { moment: 'at the end of long work, which the browser would refuse silently,', isActive: false, questions: 1 },
])('$moment a page opens after $questions questions', async ({ isActive, questions }) => {
  const open = vi.fn();
  vi.stubGlobal('open', open);
  vi.stubGlobal('navigator', { userActivation: { isActive } });
  // Plays the user who confirms the address unchanged. The expectation inside proves the order: no
  // tab may have been opened before the answer.
  const ask = vi.fn(({ detail }: CustomEvent<FilePromptRequest>) => {
    expect(open).not.toHaveBeenCalled();
    detail.resolve(detail.initial);
  });
  window.addEventListener('sorvanta:file-prompt', ask as never, { once: true });
  await createBrowserPlatform().shell.openExternal('https://console.test/s3');
  window.removeEventListener('sorvanta:file-prompt', ask as never);
  expect(open).toHaveBeenCalledWith('https://console.test/s3', '_blank', 'noopener,noreferrer');
  expect(ask).toHaveBeenCalledTimes(questions);
});
