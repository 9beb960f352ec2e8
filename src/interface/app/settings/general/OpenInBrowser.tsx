/*
 * Asks the desktop platform to open the app in the default browser, and shows progress and failure
 * in place. The button is in its loading state while the invoke is pending; an error stays visible
 * until the next attempt.
 */
import { useState } from 'react';
import { platform } from '../../../platform';
import { safeErrorMessage } from '../../../platform/safeErrors';
import { Button, Callout } from '../../../ui';
import { SettingBlock } from '../parts/SettingBlock';

/** In a browser the user is there already. */
export function OpenInBrowser() {
  const [isOpening, setOpening] = useState(false);
  // An empty string means no error and hides the callout.
  const [error, setError] = useState('');
  // Comes after the hooks, which have to run on every render.
  if (platform.kind === 'browser') return null;

  async function open(): Promise<void> {
    // Clears the message of the last attempt, so that an old error does not stand beside a running
    // one.
    setError('');
    setOpening(true);
    try {
      await platform.channelClient.invoke('OPEN_IN_BROWSER');
    } catch (failure) {
      setError(safeErrorMessage(failure, 'Could not open your browser. Try again.'));
    }
    // Reached after success and failure alike, because the catch does not rethrow; otherwise the
    // button would stay in its loading state.
    setOpening(false);
  }

  return (
    <SettingBlock
      title="Use Sorvanta in your browser"
      hint="Browser preferences are separate. Use workspace export and import below to bring your saved queries and favorites with you."
    >
      <p className="text-pretty @xl:mt-1.5">
        Open Sorvanta in your default browser using the AWS profiles on this machine. Keep the desktop window open while
        you work.
      </p>
      <Button className="self-start" isLoading={isOpening} onClick={() => void open()}>
        {isOpening ? 'Opening browser...' : 'Open in browser'}
      </Button>
      {error && (
        <Callout tone="danger" icon role="alert">
          {error}
        </Callout>
      )}
    </SettingBlock>
  );
}
