/*
 * Compares the wanted time to live with the current one and pushes no, one or two updates. A draft
 * that matches the current state ends early, before the checks that would refuse an unreadable or
 * changing state.
 */
import { validationError } from '../../text/controlPlaneError';
import { isTimeToLiveOn } from '../timeToLive';
import { type PlanContext, requireAvailable, settingsResourceName } from './PlanContext';

/** Another attribute needs the time to live switched off first. */
export function planTimeToLive({ snapshot, draft, operations }: PlanContext): void {
  const { tableName: TableName, timeToLive } = snapshot;
  if (!draft.timeToLive) return;
  const { enabled } = draft.timeToLive;
  const attribute = draft.timeToLive.attributeName.trim();
  if (enabled && !attribute) throw validationError('Enter the attribute name that holds the TTL expiry timestamp.');
  // An unreadable state counts as off, so a draft that wants it off passes, while one that wants
  // it on is refused by requireAvailable.
  const { status = 'DISABLED', attributeName: currentAttribute = '' } = timeToLive.available ? timeToLive : {};
  if (enabled === isTimeToLiveOn(status) && (!enabled || attribute === currentAttribute)) return;
  requireAvailable(timeToLive, 'Time to live is');
  if (status === 'ENABLING' || status === 'DISABLING') {
    throw validationError(`Time to live is ${status}. Wait until it settles before changing it.`);
  }
  const update = (Enabled: boolean, AttributeName: string) =>
    operations.push({
      kind: 'update-time-to-live',
      label: `${settingsResourceName(TableName)} TTL ${Enabled ? 'on' : 'off'} (${AttributeName})`,
      input: { TableName, TimeToLiveSpecification: { Enabled, AttributeName } },
    });
  // Moving from "expires" to "ttl" pushes off (expires), then on (ttl). Switching off names the
  // current attribute, whatever the draft holds.
  if (status === 'ENABLED') update(false, currentAttribute);
  if (enabled) update(true, attribute);
}
