/*
 * Edits the port of the MCP server. Typing fills a draft, and Enter, leaving the field or the
 * button applies it; without a draft the field shows the port from the status. A draft that does
 * not parse stays in the field with an error, while a valid one is cleared and sent on.
 */
import { useState } from 'react';
import { notifySuccess } from '../../../state/Notifications';
import { Button, Input } from '../../../ui';
import { SettingBlock } from '../parts/SettingBlock';
import { parseMcpPort } from './mcpServerTexts';
import type { McpServerConnection } from './useMcpServer';

const HINT = 'Default 41961. Changing the port restarts the server; update your client configs afterwards.';

export function McpPort({ status, isBusy, request }: McpServerConnection) {
  /** What the user has typed and not applied yet. */
  const [draft, setDraft] = useState<string>();
  const [error, setError] = useState<string>();
  const [shownStatus, setShownStatus] = useState(status);
  // Setting state while rendering makes React render again at once, before the children. Storing
  // the new status first ends the loop. A new status discards a draft that does not parse,
  // together with its error, but keeps a valid one.
  if (status !== shownStatus) {
    setShownStatus(status);
    if (draft !== undefined && parseMcpPort(draft) === undefined) {
      setDraft(undefined);
      setError(undefined);
    }
  }
  // Hidden as soon as the user types, because the message is about the port in the status and not
  // about the draft.
  const isTaken = status?.state === 'error' && status.error.includes('already in use') && draft === undefined;
  const problem = error ?? (isTaken ? 'Another program uses this port. Enter another one.' : undefined);

  async function apply(): Promise<void> {
    // One action can call this twice: a click on the button first blurs the field. The second call
    // finds no draft and does nothing.
    if (draft === undefined || isBusy) return;
    const port = parseMcpPort(draft);
    if (port === undefined) {
      setError('Enter a port between 1024 and 65535.');
      return;
    }
    setDraft(undefined);
    // Typing the current port again must not send an update, as that would restart the server.
    if (port === status?.port) return;
    const changed = await request({ action: 'update', settings: { port } });
    // A server that is stopped takes the new port without a notice, since nothing listens on it
    // yet.
    if (changed?.state === 'running') {
      notifySuccess(`MCP server now listens on port ${port}. Update your client configs.`);
    }
  }

  return (
    <SettingBlock title="Port" hint={problem === undefined && HINT}>
      <div className="flex gap-2">
        <Input
          aria-label="MCP server port"
          className="w-40"
          inputProps={{
            inputMode: 'numeric',
            readOnly: isBusy,
            onKeyDown: event => {
              if (event.key === 'Enter') void apply();
            },
          }}
          value={draft ?? String(status?.port ?? '')}
          onChange={text => {
            setDraft(text);
            setError(undefined);
          }}
          onBlur={() => void apply()}
          isDisabled={!status}
          isInvalid={problem !== undefined}
        />
        <Button aria-label="Apply MCP server port" isDisabled={!status} isLoading={isBusy} onClick={() => void apply()}>
          Apply port
        </Button>
      </div>
      {problem && (
        <p role="alert" className="text-bad text-bar">
          {problem}
        </p>
      )}
    </SettingBlock>
  );
}
