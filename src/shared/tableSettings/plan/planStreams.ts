/*
 * Turns a wanted stream state into at most two table updates, off and then on.
 */
import type { StreamSpecification } from '../../protocol/tables';
import { validationError } from '../../text/controlPlaneError';
import { STREAM_VIEW_TYPES } from '../limits';
import { type PlanContext, settingsResourceName } from './PlanContext';

/** Another view type needs a new stream, so the old one ends first. */
export function planStreams({ snapshot, draft, operations }: PlanContext): void {
  const { tableName: TableName, streams: current } = snapshot;
  if (!draft.streams) return;
  const { enabled, viewType } = draft.streams;
  // Switching off needs no view type, so it is checked only for an enabled stream.
  if (enabled && !STREAM_VIEW_TYPES.includes(viewType)) {
    throw validationError('Select a stream view type before enabling DynamoDB Streams.');
  }
  // With both sides off, a different view type is no change.
  if (enabled === current.enabled && (!enabled || viewType === current.viewType)) return;
  const update = (state: string, StreamSpecification: StreamSpecification) =>
    operations.push({
      kind: 'update-table',
      label: `${settingsResourceName(TableName)} stream ${state}`,
      input: { TableName, StreamSpecification },
    });
  // From NEW_IMAGE to KEYS_ONLY both updates are queued; from off to on just the second.
  if (current.enabled) update('off', { StreamEnabled: false });
  if (enabled) update(`on (${viewType})`, { StreamEnabled: true, StreamViewType: viewType });
}
