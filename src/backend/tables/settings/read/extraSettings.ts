/*
 * Converts the outcomes of the separate reads into the matching parts of the snapshot. Each
 * function takes its own outcome from the extras and gives either an available setting or, through
 * unread, an unavailable one with a reason. A refused read therefore costs just its own setting
 * and does not throw.
 */
import type { TableSettingsSnapshot, TimeToLiveStatus, Unavailable } from '../../../../shared/protocol/tableSettings';
import { readMember } from '../../../../shared/text/causes';
import { isoTime } from '../../isoTime';
import type { ReadOutcome, SettingsExtras } from './SettingsExtras';
import { present } from './throughput';

export function timeToLiveSettings({ timeToLive }: SettingsExtras): TableSettingsSnapshot['timeToLive'] {
  // An answer without a description is treated like a failed read, but its reason then names no
  // cause.
  const description = timeToLive.value?.TimeToLiveDescription;
  if (!description) return unread('Time to live', timeToLive);
  // The SDK's type leaves room for statuses of a later time.
  const status = (description.TimeToLiveStatus ?? 'DISABLED') as TimeToLiveStatus;
  return { available: true, status, ...present({ attributeName: description.AttributeName }) };
}

export function recoverySettings({ continuousBackups }: SettingsExtras): TableSettingsSnapshot['pointInTimeRecovery'] {
  const description = continuousBackups.value?.ContinuousBackupsDescription;
  if (!description) return unread('Point-in-time recovery', continuousBackups);
  const recovery = description.PointInTimeRecoveryDescription;
  // Anything other than ENABLED, including a missing recovery description, is shown as DISABLED.
  return {
    available: true,
    status: recovery?.PointInTimeRecoveryStatus === 'ENABLED' ? 'ENABLED' : 'DISABLED',
    ...present({
      earliestRestorableDateTime: isoTime(recovery?.EarliestRestorableDateTime),
      latestRestorableDateTime: isoTime(recovery?.LatestRestorableDateTime),
    }),
  };
}

export function tagSettings({ tags }: SettingsExtras): TableSettingsSnapshot['tags'] {
  // The empty list is kept beside the reason, because requireUnchanged searches the tags without
  // checking availability.
  if (!tags.value) return { ...unread('Tags', tags), tags: [] };
  return {
    available: true,
    tags: tags.value.flatMap(({ Key: key, Value: value = '' }) => (key === undefined ? [] : [{ key, value }])),
  };
}

export function policySettings({ resourcePolicy }: SettingsExtras): TableSettingsSnapshot['resourcePolicy'] {
  if (!resourcePolicy.value) return unread('The resource-based policy', resourcePolicy);
  const { Policy: policy, RevisionId: revisionId } = resourcePolicy.value;
  // An answer without a policy is still available: it means that none is attached. The revision is
  // left out then too.
  return { available: true, ...(policy !== undefined && present({ policy, revisionId })) };
}

function unread(setting: string, { failure }: ReadOutcome<unknown>): Unavailable {
  // A failure with the message "Access denied" ends the reason in ": Access denied"; one without a
  // message is put in as text itself.
  const why = failure === undefined ? '' : `: ${readMember(failure, 'message') || failure}`;
  return { available: false, reason: `${setting} could not be read from this endpoint${why}` };
}
