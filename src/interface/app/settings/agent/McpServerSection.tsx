/*
 * Brings together the switches, port, token and client texts of the MCP server. One `useMcpServer`
 * call feeds them all, so they show the same status and send through the same `request`. The
 * switches display the status rather than the click, and thus move only when a new status arrives.
 * Until the first one is there they are off and disabled, and the client texts are left out.
 */
import { useState } from 'react';
import type { McpServerRequest, McpServerStatus } from '../../../../shared/protocol/agent';
import { notifyError, notifyInfo, notifySuccess } from '../../../state/Notifications';
import { Callout, classNames, HelperText, Toggle } from '../../../ui';
import { SettingBlock } from '../parts/SettingBlock';
import { McpClients } from './McpClients';
import { McpPort } from './McpPort';
import { McpToken } from './McpToken';
import { describeStatus, maskToken } from './mcpServerTexts';
import { NOTICE_TITLE, useMcpServer } from './useMcpServer';

/** Lets AI tools work with the user's tables, as far as the user wants it. */
export function McpServerSection() {
  const server = useMcpServer();
  const { status, request } = server;
  // Separate from the busy flag that `McpPort` gets with the rest of `server`: this one is set
  // only by the two switches, and makes both read-only while either waits.
  const [isSwitching, setSwitching] = useState(false);
  // Lives here and not in `McpToken`, because the client texts follow the same choice.
  const [isTokenShown, setTokenShown] = useState(false);
  const token = status?.token;
  // Three cases: an ellipsis while there is no token, the token itself once the user reveals it,
  // and the masked form otherwise. `McpClients` takes the token to copy from the status and not
  // from here.
  const shownToken = !token ? '…' : isTokenShown ? token : maskToken(token);

  /** Other requests do not hold the switches: a typed port is applied in the middle of the click on one of them. */
  async function switchWith(action: McpServerRequest): Promise<McpServerStatus | undefined> {
    setSwitching(true);
    const changed = await request(action);
    setSwitching(false);
    return changed;
  }
  async function enable(isEnabled: boolean): Promise<void> {
    // The result is a whole status, so the notice tells what the server did and not what was
    // asked: a start that fails is reported as an error. Without a result nothing is said here.
    const changed = await switchWith({ action: isEnabled ? 'start' : 'stop' });
    if (changed) tellOutcome(changed);
  }
  async function allowWrites(isAllowed: boolean): Promise<void> {
    // A missing result ends this before the notice, so the user is not told of a permission that
    // did not change.
    if (!(await switchWith({ action: 'update', settings: { allowWrites: isAllowed } }))) return;
    notifyInfo(
      isAllowed
        ? 'MCP clients may now write to your tables. Every write is listed in the item History panel.'
        : 'MCP server is read-only again.',
    );
  }

  return (
    <>
      <SettingBlock title="MCP server">
        <HelperText className="text-pretty @xl:mt-1.5">
          Lets AI coding tools (Claude Code, Cursor, Codex and other MCP clients) read table schemas and data through
          Sorvanta, using the profiles and credentials already loaded here. Listens on 127.0.0.1 only, requires the
          bearer token below, and is read-only unless you allow writes.
        </HelperText>
        <p role="status" className="flex items-baseline gap-2 wrap-anywhere">
          <span aria-hidden className={classNames('size-2 shrink-0 rounded-full', dotLook(status))} />
          {describeStatus(status)}
        </p>
        <Toggle
          label="Enable MCP server"
          isSelected={status?.enabled ?? false}
          isDisabled={!status}
          isReadOnly={isSwitching}
          onChange={isEnabled => void enable(isEnabled)}
        />
      </SettingBlock>
      <McpPort {...server} />
      <SettingBlock title="Writes">
        <Toggle
          className="@xl:mt-1.5"
          aria-label="Allow writes through the MCP server"
          label="Allow writes (put_item, update_item, delete_item, batch_write, PartiQL INSERT/UPDATE/DELETE)"
          isSelected={status?.allowWrites ?? false}
          isDisabled={!status}
          isReadOnly={isSwitching}
          onChange={isAllowed => void allowWrites(isAllowed)}
        />
        {status?.allowWrites && (
          <Callout tone="warning">
            Any tool holding the token can modify or delete items in every loaded table. Every write is recorded in the
            item History panel. PartiQL writes cannot be undone there, the others can as long as their previous image is
            known. Turn this off when you are done.
          </Callout>
        )}
      </SettingBlock>
      <McpToken {...server} shownToken={shownToken} isShown={isTokenShown} onShow={setTokenShown} />
      {status && <McpClients status={status} shownToken={shownToken} />}
    </>
  );
}

/**
 * A stopped server and a status that has not arrived yet share the neutral colour; the text beside
 * the dot tells them apart for `describeStatus` to word.
 */
function dotLook(status: McpServerStatus | undefined): string {
  if (status?.state === 'running') return 'bg-good';
  return status?.state === 'error' ? 'bg-bad' : 'bg-line-control';
}

/**
 * Whatever is neither running nor stopped counts as a failure. An empty error text falls back to
 * the general sentence, hence `||` and not `??`.
 */
function tellOutcome(status: McpServerStatus): void {
  if (status.state === 'running') notifySuccess(`MCP server running at ${status.url}`);
  else if (status.state === 'stopped') notifyInfo('MCP server stopped');
  else notifyError(status.error || 'The MCP server could not start', NOTICE_TITLE);
}
