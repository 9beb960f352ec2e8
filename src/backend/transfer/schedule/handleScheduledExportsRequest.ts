/*
 * Turns a request into a call of the scheduler, chosen by its action, and always adds the list in
 * a separate second step. A refused change therefore still shows the user the schedules that are
 * there. Failures become a text in the reply instead of a rejection.
 */
import type { Handler } from '../../../shared/protocol/messaging';
import type { ScheduledExportsReply, ScheduledExportView } from '../../../shared/protocol/transfer';
import { messageOf, readMember } from '../../../shared/text/causes';
import { logger } from '../../logging/logger';
import type { ExportScheduler } from './ExportScheduler';

const MAX_ERROR_LENGTH = 600;

type Action = ScheduledExportsReply['action'];
type Operation = (scheduler: ExportScheduler, id: string, details: unknown) => Promise<ScheduledExportView | undefined>;

const OPERATIONS: Record<Action, Operation> = {
  // Nothing to do, as every known action is answered with the list.
  list: async () => undefined,
  add: (scheduler, _id, details) => scheduler.add(details),
  update: (scheduler, id, changes) => scheduler.update(id, changes),
  remove: (scheduler, id) => scheduler.remove(id).then(() => undefined),
  runNow: (scheduler, id) => scheduler.runNow(id),
};

/** Serves the screen of the scheduled exports. Never fails: every answer has the schedules as they are then. */
export function handleScheduledExportsRequest(scheduler: ExportScheduler): Handler<'SCHEDULED_EXPORTS_REQUEST'> {
  return async (_event, request: unknown) => {
    const action = readMember(request, 'action') as Action;
    // The request is unchecked data. Looking at own keys only also refuses names such as
    // "toString", which every object inherits.
    if (!Object.hasOwn(OPERATIONS, action)) {
      return { action, schedules: [], error: `Unknown scheduled exports action "${action}".` };
    }
    const reply: ScheduledExportsReply = { action, schedules: [] };
    try {
      const id = String(readMember(request, 'id'));
      reply.schedule = await OPERATIONS[action](scheduler, id, readMember(request, 'schedule'));
    } catch (failure) {
      logger.error('Scheduled exports request failed', action, failure);
      reply.error = errorText(failure);
    }
    try {
      reply.schedules = await scheduler.list();
    } catch (failure) {
      // The error of the operation itself goes before that of the listing.
      reply.error ??= errorText(failure);
    }
    return reply;
  };
}

function errorText(failure: unknown): string {
  return messageOf(failure).slice(0, MAX_ERROR_LENGTH);
}
