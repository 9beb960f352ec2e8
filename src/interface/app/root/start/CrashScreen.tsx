/*
 * Draws the last resort after a rendering error: what went wrong, and buttons to try again,
 * restart, copy the details or report them. Trying again resets the error boundary and draws the
 * same tree anew, while restarting reloads the page. The details are built once per render, and
 * the same text is shown and copied.
 */
import { useLayoutEffect } from 'react';
import type { FallbackProps } from 'react-error-boundary';
import { productLinks } from '../../../../shared/productLinks';
import { platform } from '../../../platform';
import { copyToClipboard } from '../../../platform/safeErrors';
import { Button, CodeBlock, Heading, PanelFrame } from '../../../ui';
import { reloadPage } from '../../../utils/reloadPage';
import { isDarkTheme } from '../../../utils/theme';
import { applyDarkModeClasses } from './applyDarkModeClasses';

/** Stands in for the whole window after drawing it failed. It uses nothing that may be broken: no store, no screen. */
export function CrashScreen({ error, resetErrorBoundary }: FallbackProps) {
  const isDark = isDarkTheme();
  // Sets the theme classes before the browser paints, so the screen does not flash in the wrong
  // colours. ThemeProvider stands inside the crash boundary and is gone by now.
  useLayoutEffect(() => applyDarkModeClasses(isDark), [isDark]);
  const details = describe(error);
  // Without an address for issues, the report button is left out.
  const { issues } = productLinks;

  return (
    <div role="alert" className="fixed inset-0 z-40 flex items-center justify-center overflow-auto bg-ground p-6">
      <div className="flex max-h-full w-full max-w-160 flex-col gap-4">
        <Heading as="h1">Something went wrong</Heading>
        <p className="text-soft">
          Sorvanta hit an unexpected error while rendering. Your AWS data is unaffected. "Try again" keeps your tabs and
          the changes that wait to be saved; a restart does not.
        </p>
        <PanelFrame className="flex min-h-24 bg-panel">
          <CodeBlock className="flex-1 select-text overflow-auto">{details}</CodeBlock>
        </PanelFrame>
        <div className="flex flex-wrap gap-2">
          <Button variant="accent" onClick={() => resetErrorBoundary()}>
            Try again
          </Button>
          <Button onClick={reloadPage}>Restart Sorvanta</Button>
          <Button onClick={() => copyToClipboard(details).catch(logFailure)}>Copy error details</Button>
          {issues && (
            <Button onClick={() => platform.shell.openExternal(issues).catch(logFailure)}>Report issue</Button>
          )}
        </div>
      </div>
    </div>
  );
}

function describe(error: unknown): string {
  // Anything can be thrown, not just an Error. A thrown string "x" becomes the message, the
  // defaults fill the rest, and the result is "Error: x" with an empty line for the stack.
  const { name = 'Error', message = '', stack = '' } = error instanceof Error ? error : { message: String(error) };
  return `${name}: ${message}\n${stack}`;
}

/**
 * Copying and opening a page can both be refused; the failure goes to the console and the screen
 * stays as it is.
 */
function logFailure(failure: unknown): void {
  console.warn('Could not do that from the crash screen', failure);
}
