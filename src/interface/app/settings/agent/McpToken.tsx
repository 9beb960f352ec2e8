/*
 * Displays the bearer token of the MCP server and lets the user reveal, copy or regenerate it. The
 * field shows the text that the caller picked as shownToken, while Copy takes the full token from
 * status, so a masked field still yields a usable value. Regenerating takes two clicks: the first
 * only sets isConfirming, which swaps the hint and the buttons, and the second sends the request.
 */
import { useState } from 'react';
import { notifySuccess } from '../../../state/Notifications';
import { Button, Input } from '../../../ui';
import { SettingBlock } from '../parts/SettingBlock';
import { copyWithNotice } from './copyWithNotice';
import type { McpServerConnection } from './useMcpServer';

interface McpTokenProps extends McpServerConnection {
  /** The token as the page shows it at the moment. */
  shownToken: string;
  /**
   * Held by the caller, which derives shownToken as well; the button here only asks for the
   * opposite value through onShow.
   */
  isShown: boolean;
  onShow: (isShown: boolean) => void;
}

export function McpToken({ status, isBusy, request, shownToken, isShown, onShow }: McpTokenProps) {
  const [isConfirming, setConfirming] = useState(false);
  // Empty until the first status has arrived, which keeps Show, Copy and Regenerate disabled.
  const token = status?.token ?? '';

  // Closes the confirmation before it waits, so success and failure both end at the plain
  // Regenerate button. request resolves to undefined after a failure it has already reported,
  // hence the success notice needs a returned status.
  async function regenerate(): Promise<void> {
    setConfirming(false);
    if (await request({ action: 'regenerate-token' })) {
      notifySuccess('New token generated. Clients using the old token must be reconfigured.');
    }
  }

  return (
    <SettingBlock
      title="Bearer token"
      hint={
        isConfirming
          ? 'Regenerating invalidates the current token; every configured client must be updated.'
          : 'Treat it like a password: it grants access to every loaded profile.'
      }
    >
      <Input
        aria-label="Bearer token"
        inputClassName="font-code text-bar"
        inputProps={{ readOnly: true, onFocus: event => event.currentTarget.select() }}
        value={shownToken}
      />
      <div className="flex flex-wrap items-center gap-2">
        <Button
          aria-label={isShown ? 'Hide token' : 'Show token'}
          isPressed={isShown}
          isDisabled={!token}
          onClick={() => onShow(!isShown)}
        >
          {isShown ? 'Hide' : 'Show'}
        </Button>
        <Button aria-label="Copy token" isDisabled={!token} onClick={() => void copyWithNotice(token, 'Token')}>
          Copy
        </Button>
        {isConfirming ? (
          <>
            {/* First, so that a double click on the button before does no harm. */}
            <Button autoFocus aria-label="Cancel regenerate token" onClick={() => setConfirming(false)}>
              Cancel
            </Button>
            <Button
              variant="danger"
              aria-label="Confirm regenerate token"
              isLoading={isBusy}
              onClick={() => void regenerate()}
            >
              Confirm
            </Button>
          </>
        ) : (
          <Button aria-label="Regenerate token" isDisabled={!token} onClick={() => setConfirming(true)}>
            Regenerate
          </Button>
        )}
      </div>
    </SettingBlock>
  );
}
