/*
 * Sends one settings change to DynamoDB and then reads the affected state again and again until
 * the change shows. The kind of the operation picks both the write and the read that proves it:
 * index and replica changes go to executeLongOperation, while the others are polled here through
 * pollUntil with options taken from the step. Each write made here is awaited before the first
 * read, so a rejected write ends the operation without any polling. A plain table update gives
 * back the description that passed its check; tags, policies, time to live and backups give
 * undefined.
 */
import type { DescribeTableOutput } from '@aws-sdk/client-dynamodb';
import type { TableSettingsOperation } from '../../../../shared/protocol/tableSettings';
import { normalizePolicyText } from '../../../../shared/tableSettings/resourcePolicy';
import type { TableSettingsClient } from '../TableSettingsClient';
import { executeIndexOperation, executeReplicaOperation } from './executeLongOperation';
import { isUpdateApplied } from './isUpdateApplied';
import { type PollOptions, pollUntil } from './pollUntil';
import { formatDuration } from './progressTexts';
import type { SettingsStep } from './SettingsStep';

/** Sends the call and waits until its change shows. Gives the last description of the table when it read one. */
export async function executeSettingsOperation(
  client: TableSettingsClient,
  operation: TableSettingsOperation,
  step: SettingsStep,
): Promise<DescribeTableOutput | undefined> {
  const polling = pollingOf(step);
  switch (operation.kind) {
    case 'update-table':
      await client.updateTable(operation.input);
      return pollUntil(
        () => client.describeTable(),
        description => isUpdateApplied(description, operation.input),
        polling,
      );
    case 'create-gsi':
    case 'delete-gsi':
      return executeIndexOperation(client, operation, step);
    case 'create-replica':
    case 'delete-replica':
      return executeReplicaOperation(client, operation, step);
    case 'tag-resource':
    case 'untag-resource':
      await changeTags(client, operation, polling);
      return undefined;
    case 'put-resource-policy':
    case 'delete-resource-policy':
      await changePolicy(client, operation, polling);
      return undefined;
    case 'update-time-to-live': {
      const { Enabled, AttributeName } = operation.input.TimeToLiveSpecification;
      await client.updateTimeToLive(operation.input);
      // Passing states such as ENABLING or DISABLING match neither branch, so polling goes on
      // until the final status. When enabling, the attribute name must match too, or an older
      // setting on another attribute would count as done.
      await pollUntil(
        () => client.describeTimeToLive(),
        ({ TimeToLiveDescription: shown }) =>
          Enabled
            ? shown?.TimeToLiveStatus === 'ENABLED' && shown.AttributeName === AttributeName
            : shown?.TimeToLiveStatus === 'DISABLED',
        polling,
      );
      return undefined;
    }
    case 'update-continuous-backups': {
      const { PointInTimeRecoveryEnabled } = operation.input.PointInTimeRecoverySpecification;
      // The input holds a boolean but the description holds a status text, so true is awaited as
      // ENABLED and false as DISABLED.
      const wanted = PointInTimeRecoveryEnabled ? 'ENABLED' : 'DISABLED';
      await client.updateContinuousBackups(operation.input);
      await pollUntil(
        () => client.describeContinuousBackups(),
        ({ ContinuousBackupsDescription: shown }) =>
          shown?.PointInTimeRecoveryDescription?.PointInTimeRecoveryStatus === wanted,
        polling,
      );
      return undefined;
    }
  }
}

function pollingOf({ options, elapsedMs, report }: SettingsStep): PollOptions<unknown> {
  const { maxPollAttempts, pollIntervalMs, sleep } = options;
  return {
    maxPollAttempts,
    pollIntervalMs,
    sleep,
    // elapsedMs is called anew for each report, so the text covers the time up to that read. Reads
    // that fail do not reach onPoll and are not reported.
    onPoll: (_result, attempt, isDone) =>
      report(attempt, `${isDone ? 'Applied after' : 'Waiting for DynamoDB…'} ${formatDuration(elapsedMs())}`),
  };
}

type OperationOf<Kind> = Extract<TableSettingsOperation, { kind: Kind }>;

async function changeTags(
  client: TableSettingsClient,
  operation: OperationOf<'tag-resource' | 'untag-resource'>,
  polling: PollOptions<unknown>,
): Promise<void> {
  let isWanted: (tags: ReadonlyMap<string | undefined, string>) => boolean;
  if (operation.kind === 'tag-resource') {
    await client.tagResource(operation.input);
    // Tags that the operation does not mention are ignored, so changes to them by others do not
    // hold up the polling.
    isWanted = tags => operation.input.Tags.every(({ Key, Value }) => tags.get(Key) === Value);
  } else {
    await client.untagResource(operation.input);
    isWanted = tags => !operation.input.TagKeys.some(key => tags.has(key));
  }
  await pollUntil(
    () => client.listTags(operation.input.ResourceArn),
    tags => isWanted(new Map(tags.map(({ Key, Value = '' }) => [Key, Value]))),
    polling,
  );
}

async function changePolicy(
  client: TableSettingsClient,
  operation: OperationOf<'put-resource-policy' | 'delete-resource-policy'>,
  polling: PollOptions<unknown>,
): Promise<void> {
  const read = () => client.getResourcePolicy(operation.input.ResourceArn);
  if (operation.kind === 'delete-resource-policy') {
    await client.deleteResourcePolicy(operation.input);
    // Removal shows as an answer without a policy. The read has to resolve for that, since
    // pollUntil throws a failure that is not retryable.
    await pollUntil(read, ({ Policy }) => Policy === undefined, polling);
    return;
  }
  // A revision from the put is the stricter proof: polling then waits for exactly that one.
  // Without it the texts are compared, both normalized, so that differences which
  // normalizePolicyText evens out do not keep the loop running.
  const { RevisionId } = await client.putResourcePolicy(operation.input);
  const text = normalizePolicyText(operation.input.Policy);
  await pollUntil(
    read,
    shown =>
      shown.Policy !== undefined &&
      (RevisionId ? shown.RevisionId === RevisionId : normalizePolicyText(shown.Policy) === text),
    polling,
  );
}
