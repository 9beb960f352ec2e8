/*
 * Draws one toggle for each of four lifecycle settings: deletion protection, point-in-time
 * recovery, streams and time to live. A toggle appears only when the draft holds its member. The
 * switches show the draft, while the descriptions and the changed marks are worked out from the
 * snapshot, so a user sees the edit beside what the table has now. Nothing is stored here: each
 * edit leaves through `onEdit` as a partial draft and comes back in the `draft` prop.
 */
import type { TableSettingsSnapshot } from '../../../../shared/protocol/tableSettings';
import { STREAM_VIEW_TYPES } from '../../../../shared/tableSettings/limits';
import { isTimeToLiveOn } from '../../../../shared/tableSettings/timeToLive';
import { NativeSelect, SectionCard } from '../../../ui';
import { NamedInput } from '../editors/NamedInput';
import { ChangedMark, SettingToggle } from '../editors/pieces';
import { type SettingsSectionProps, sectionOf } from './SectionProps';

/**
 * The draft members that `sectionOf` compares before it skips a redraw. A member read from the
 * draft below but left out of this list would keep showing its old value after an edit.
 */
const MEMBERS = ['deletionProtectionEnabled', 'pointInTimeRecovery', 'streams', 'timeToLive'] as const;

/** What keeps the data, and what lets it go. */
export const LifecycleSection = sectionOf(MEMBERS, ({ snapshot, draft, isReadOnly, onEdit }: SettingsSectionProps) => {
  const { deletionProtectionEnabled, pointInTimeRecovery, streams, timeToLive } = draft;
  // Narrowed once to the available form, so that the lines below and `timeToLiveText` can read the
  // status and the attribute name without asking again.
  const ttl = snapshot.timeToLive.available ? snapshot.timeToLive : undefined;
  const isStreamOn = snapshot.streams.enabled;
  const isTtlOn = isTimeToLiveOn(ttl?.status);
  // The view type to show as the former one, or false for no mark. A stream that is on with
  // KEYS_ONLY and a draft of NEW_IMAGE gives KEYS_ONLY. While the table's stream is off there is
  // no former type, whatever the draft picks.
  const wasViewType = isStreamOn && streams?.viewType !== snapshot.streams.viewType && snapshot.streams.viewType;
  // Same rule as for the view type: with TTL on for `expiresAt` and `ttl` typed into the draft,
  // this gives `expiresAt`. Retyping the old name makes the two equal and takes the mark away.
  const wasAttribute = isTtlOn && timeToLive?.attributeName !== ttl?.attributeName && ttl?.attributeName;
  // Recovery that is not available counts as off, so a draft that enables it is marked as changed.
  const isRecoveryOn = snapshot.pointInTimeRecovery.available && snapshot.pointInTimeRecovery.status === 'ENABLED';
  return (
    <SectionCard kicker="Data lifecycle" title="Protection, backups, streams and expiry">
      <div className="flex flex-col gap-4">
        {deletionProtectionEnabled !== undefined && (
          <SettingToggle
            title="Deletion protection"
            description="Blocks DeleteTable until protection is turned off again."
            isSelected={deletionProtectionEnabled}
            isChanged={deletionProtectionEnabled !== snapshot.deletionProtection.enabled}
            isDisabled={isReadOnly}
            onChange={isOn => onEdit({ deletionProtectionEnabled: isOn })}
          />
        )}
        {pointInTimeRecovery && (
          <SettingToggle
            title="Point-in-time recovery"
            description={recoveryText(snapshot.pointInTimeRecovery)}
            isSelected={pointInTimeRecovery.enabled}
            isChanged={pointInTimeRecovery.enabled !== isRecoveryOn}
            isDisabled={isReadOnly}
            onChange={enabled => onEdit({ pointInTimeRecovery: { enabled } })}
          />
        )}
        {streams && (
          <SettingToggle
            title="DynamoDB Streams"
            description={streamText(snapshot.streams)}
            isSelected={streams.enabled}
            isChanged={streams.enabled !== isStreamOn}
            isDisabled={isReadOnly}
            onChange={enabled => onEdit({ streams: { ...streams, enabled } })}
          >
            <NativeSelect
              className="max-w-64"
              label={
                <>
                  View type
                  <ChangedMark was={wasViewType} />
                </>
              }
              aria-label="Stream view type"
              options={STREAM_VIEW_TYPES}
              value={streams.viewType}
              onChange={viewType => onEdit({ streams: { ...streams, viewType } })}
              isDisabled={isReadOnly}
            />
          </SettingToggle>
        )}
        {timeToLive && (
          <SettingToggle
            title="Time to live (TTL)"
            name="Time to live"
            description={timeToLiveText(ttl)}
            isSelected={timeToLive.enabled}
            isChanged={timeToLive.enabled !== isTtlOn}
            isDisabled={isReadOnly}
            onChange={enabled => onEdit({ timeToLive: { ...timeToLive, enabled } })}
          >
            <NamedInput
              className="max-w-64"
              label={
                <>
                  Attribute name
                  <ChangedMark was={wasAttribute} />
                </>
              }
              aria-label="TTL attribute name"
              placeholder="e.g. expiresAt"
              value={timeToLive.attributeName}
              onChange={attributeName => onEdit({ timeToLive: { ...timeToLive, attributeName } })}
              isDisabled={isReadOnly}
            />
          </SettingToggle>
        )}
      </div>
    </SectionCard>
  );
});

function recoveryText(recovery: TableSettingsSnapshot['pointInTimeRecovery']): string {
  // The empty object stands in when recovery is not available, which leaves `latest` undefined
  // instead of reading a field that this form lacks.
  const { latestRestorableDateTime: latest } = recovery.available ? recovery : {};
  // A window can be named only when recovery is on and its latest time is known; otherwise the
  // general text has to do.
  if (!recovery.available || recovery.status !== 'ENABLED' || !latest) {
    return 'Continuous backups with a 35-day restore window (billed per GB).';
  }
  // Without an earliest time the window shrinks to the latest one, so both ends are still valid
  // dates. They are written in the viewer's locale and time zone.
  const [from, to] = [recovery.earliestRestorableDateTime ?? latest, latest].map(time =>
    new Date(time).toLocaleString(),
  );
  return `Continuous backups; restorable from ${from} to ${to}.`;
}

function streamText({ enabled, streamArn }: TableSettingsSnapshot['streams']): string {
  // Needs both: an ARN that is there while the stream is off must not be announced as enabled.
  return enabled && streamArn
    ? `Enabled, ${streamArn}`
    : 'Capture item-level changes for consumers such as Lambda. Changing the view type disables and re-enables the stream.';
}

function timeToLiveText(ttl: Extract<TableSettingsSnapshot['timeToLive'], { available: true }> | undefined): string {
  // Only DISABLED and a missing description get the general text. States in between, such as
  // ENABLING, go on below and are shown by their name.
  if (!ttl || ttl.status === 'DISABLED') {
    return 'Deletes items after the epoch-seconds timestamp stored in the chosen attribute.';
  }
  // Gives for example "ENABLED on expiresAt", or the bare status when no attribute name is known.
  const state = ttl.attributeName ? `${ttl.status} on ${ttl.attributeName}` : ttl.status;
  return `${state}. Items whose attribute holds a past epoch-seconds timestamp are deleted in the background.`;
}
