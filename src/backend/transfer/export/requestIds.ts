import { randomUUID } from 'node:crypto';
import type { RunningRequests } from '../../tables/requests/RunningRequests';
import type { Cancellation } from '../../tables/requests/serveRequest';

/** What every answer to a request for an export carries. */
export function echoExport(request: { requestId?: string | undefined }): { requestId: string } {
  return { requestId: request.requestId?.trim() || randomUUID() };
}

/** Lets a running export go on when another request comes with its id. */
export function refuseRepeated(running: RunningRequests, message: string): Cancellation<{ requestId: string }> {
  return {
    run: async (request, work) => {
      if (running.isRunning(request.requestId)) throw new Error(message);
      return running.run(request, work);
    },
  };
}
