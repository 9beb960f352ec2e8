/*
 * Guards a save against edits that somebody else made in the meantime. The draft is turned into a
 * list of edited settings, each with its wanted value and a function that reads the same value
 * from a snapshot. That function runs on the snapshot the user saw and on the current one, and the
 * first conflict throws a validation error. Settings that the draft leaves alone are not compared,
 * so changes to them do not block the save.
 */
import type {
  IndexSnapshot,
  ResourceThroughput,
  TableSettingsDraft,
  TableSettingsSnapshot,
  ThroughputDraft,
} from '../../../../shared/protocol/tableSettings';
import { settingsResourceName } from '../../../../shared/tableSettings/plan/PlanContext';
import { isTimeToLiveOn } from '../../../../shared/tableSettings/timeToLive';
import { validationError } from '../../../../shared/text/controlPlaneError';

/**
 * Undefined means that the setting is absent, which the error message shows as "none".
 */
type Value = string | number | undefined;

interface EditedSetting {
  name: string;
  wanted: Value;
  valueIn: (snapshot: TableSettingsSnapshot) => Value;
}

/** Throws when a setting that the user changes has got yet another value since the user saw it. */
export function requireUnchanged(
  seen: TableSettingsSnapshot,
  current: TableSettingsSnapshot,
  draft: TableSettingsDraft,
): void {
  for (const { name, wanted, valueIn } of editedSettings(draft, current.tableName)) {
    const before = valueIn(seen);
    const now = valueIn(current);
    // With 5 seen and 10 wanted, a current value of 5 or 10 passes, the latter because the goal is
    // already reached; a current value of 7 throws.
    if (now === before || now === wanted) continue;
    throw validationError(
      `Nothing was saved, since ${name} changed from ${before ?? 'none'} to ${now ?? 'none'} meanwhile. Fetch the settings again before you change it.`,
    );
  }
}

/** Those of which others may have made something that is neither the old nor the new. A policy has its revision. */
function editedSettings(draft: TableSettingsDraft, tableName: string): EditedSetting[] {
  const { table, globalSecondaryIndexes, streams, timeToLive, tags = { set: [], remove: [] } } = draft;
  const deletedIndexes = draft.globalSecondaryIndexUpdates?.delete ?? [];
  const tag = (key: string, wanted?: string): EditedSetting => ({
    name: `tag "${key}"`,
    wanted,
    // A key that is not there gives undefined. Removal also wants undefined, so a tag that
    // somebody else has already removed is no conflict.
    valueIn: snapshot => snapshot.tags.tags.find(other => other.key === key)?.value,
  });
  const settings = [
    ...editedThroughput(settingsResourceName(tableName), table, snapshot => snapshot.table),
    ...globalSecondaryIndexes.flatMap(index =>
      editedThroughput(settingsResourceName(tableName, index.indexName), index, snapshot =>
        snapshot.globalSecondaryIndexes.find(({ indexName }) => indexName === index.indexName),
      ),
    ),
    // Somebody may have built another index under the same name.
    ...deletedIndexes.map(name => ({
      name: settingsResourceName(tableName, name),
      wanted: undefined,
      // The index is compared by a text of its keys and projection, so a rebuilt one with another
      // shape is noticed. One that is already gone gives undefined, which is the wanted value.
      valueIn: ({ indexes }: TableSettingsSnapshot) =>
        indexes.global.filter(({ indexName }) => indexName === name).map(indexText)[0],
    })),
    ...tags.set.map(({ key, value }) => tag(key, value)),
    ...tags.remove.map(key => tag(key)),
  ];
  if (streams) {
    // A disabled stream is always "off", whatever view type still stands beside it.
    const textOf = ({ enabled, viewType }: { enabled: boolean; viewType?: string | undefined }) =>
      enabled ? viewType : 'off';
    settings.push({ name: 'the stream', wanted: textOf(streams), valueIn: snapshot => textOf(snapshot.streams) });
  }
  if (timeToLive) {
    settings.push({
      name: 'time to live',
      wanted: timeToLive.enabled ? timeToLive.attributeName.trim() : 'off',
      // The attribute name counts only while time to live is on. An unavailable setting reads as
      // "off" in the same way as a disabled one.
      valueIn: ({ timeToLive: current }) =>
        current.available && isTimeToLiveOn(current.status) ? current.attributeName : 'off',
    });
  }
  return settings;
}

function indexText({ keySchema, projection: { type, nonKeyAttributes = [] } }: IndexSnapshot): string {
  // Attributes are sorted because their order carries no meaning here; keys a and b with included
  // y and x give "key a, b (INCLUDE x y)".
  const keys = keySchema.map(({ attributeName }) => attributeName).join(', ');
  return `key ${keys} (${[type, ...nonKeyAttributes.toSorted()].join(' ')})`;
}

const THROUGHPUT = {
  readCapacityUnits: 'read capacity units',
  writeCapacityUnits: 'write capacity units',
  maxReadRequestUnits: 'maximum read request units',
  maxWriteRequestUnits: 'maximum write request units',
} as const;

function editedThroughput(
  resource: string,
  { keptMaximums = [], ...wanted }: ThroughputDraft,
  resourceIn: (snapshot: TableSettingsSnapshot) => ResourceThroughput | undefined,
): EditedSetting[] {
  // An empty maximum that is not listed in keptMaximums is an edit too, with undefined as its
  // wanted value, whereas an empty capacity is filtered out.
  const names = Object.keys(THROUGHPUT) as (keyof typeof THROUGHPUT)[];
  // Without a value, a capacity stays as it is, and a maximum goes.
  const isEdited = (name: (typeof names)[number]) =>
    name === 'maxReadRequestUnits' || name === 'maxWriteRequestUnits'
      ? !keptMaximums.includes(name)
      : wanted[name] !== undefined;
  return names.filter(isEdited).map(name => ({
    name: `${resource} ${THROUGHPUT[name]}`,
    wanted: wanted[name],
    valueIn: snapshot => {
      // An index that is missing from the snapshot yields undefined for each name instead of
      // failing.
      const { provisionedThroughput, onDemandThroughput } = resourceIn(snapshot) ?? {};
      return { ...provisionedThroughput, ...onDemandThroughput }[name];
    },
  }));
}
