import { useEffect, useEffectEvent, useState } from 'react';
import type { McpServerReply, McpServerRequest, McpServerStatus } from '../../../../shared/protocol/agent';
import { platform } from '../../../platform';
import { notifyError } from '../../../state/Notifications';
import { useIpcListener } from '../../../utils/useIpcListener';

export const NOTICE_TITLE = 'MCP server';

export interface McpServerConnection {
  /** Undefined until the first answer. */
  status: McpServerStatus | undefined;
  isBusy: boolean;
  /** Gives the answer, or nothing after a failure, of which the user has heard. */
  request: (request: McpServerRequest) => Promise<McpServerStatus | undefined>;
}

/** The server for agents as the backend runs it, whoever changes it. */
export function useMcpServer(): McpServerConnection {
  const [status, setStatus] = useState<McpServerStatus>();
  const [isBusy, setBusy] = useState(false);
  useIpcListener('MCP_SERVER_STATUS', setStatus);

  async function request(action: McpServerRequest): Promise<McpServerStatus | undefined> {
    setBusy(true);
    try {
      const reply: McpServerReply = await platform.channelClient.invoke('MCP_SERVER_REQUEST', action);
      setStatus(reply.status);
      if (reply.error === undefined) return reply.status;
      notifyError(reply.error, NOTICE_TITLE);
    } catch (error) {
      notifyError(error, NOTICE_TITLE);
    } finally {
      setBusy(false);
    }
    return undefined;
  }

  const askForStatus = useEffectEvent(() => void request({ action: 'status' }));
  useEffect(() => askForStatus(), []);
  return { status, isBusy, request };
}
