/*
 * Carries out the changes that take DynamoDB long: creating or deleting an index or a replica.
 * Each function sends its update once and then only reads the table's description until the change
 * shows, so waiting never repeats the change. `waitForChange` holds what both share, namely the
 * longer polling limits, the progress reports and the demand that the table itself is active. The
 * last description read is returned to the caller.
 */
import type { DescribeTableOutput } from '@aws-sdk/client-dynamodb';
import type { TableSettingsOperation } from '../../../../shared/protocol/tableSettings';
import { controlPlaneError } from '../../../../shared/text/controlPlaneError';
import type { TableSettingsClient } from '../TableSettingsClient';
import { pollUntil } from './pollUntil';
import { indexProgressText, type LongChange, replicaProgressText } from './progressTexts';
import type { SettingsStep } from './SettingsStep';

type OperationOf<Kind> = Extract<TableSettingsOperation, { kind: Kind }>;

/** Builds or deletes an index. */
export async function executeIndexOperation(
  client: TableSettingsClient,
  { kind, input, indexName }: OperationOf<'create-gsi' | 'delete-gsi'>,
  step: SettingsStep,
): Promise<DescribeTableOutput> {
  const isCreation = kind === 'create-gsi';
  // If this is refused, the failure reaches the caller at once and no polling begins.
  await client.updateTable(input);
  return waitForChange(client, step, {
    change: { name: indexName, isCreation },
    textOf: indexProgressText,
    isDone: ({ Table }) => {
      const index = Table?.GlobalSecondaryIndexes?.find(({ IndexName }) => IndexName === indexName);
      // A new index must be active and done with backfilling. A deleted one is done when the
      // description no longer lists it.
      return isCreation ? index?.IndexStatus === 'ACTIVE' && !index.Backfilling : !index;
    },
    gaveUp: attempts =>
      isCreation
        ? `Gave up waiting for GSI ${indexName} to become ACTIVE after ${attempts} status checks. DynamoDB is still backfilling it in the background; fetch the settings again later.`
        : `Gave up waiting for GSI ${indexName} to be deleted after ${attempts} status checks. DynamoDB is still deleting it; fetch the settings again later.`,
  });
}

/** Copies the table to another region or deletes the copy. */
export async function executeReplicaOperation(
  client: TableSettingsClient,
  { kind, input, regionName }: OperationOf<'create-replica' | 'delete-replica'>,
  step: SettingsStep,
): Promise<DescribeTableOutput> {
  const isCreation = kind === 'create-replica';
  await client.updateTable(input);
  return waitForChange(client, step, {
    change: { name: regionName, isCreation },
    textOf: replicaProgressText,
    isDone: ({ Table }) => {
      const replica = Table?.Replicas?.find(({ RegionName }) => RegionName === regionName);
      // A failed creation won't become active, so it is thrown at once instead of being polled
      // until the attempts run out. The reason from DynamoDB is added if there is one.
      if (isCreation && replica?.ReplicaStatus === 'CREATION_FAILED') {
        const { ReplicaStatusDescription: reason } = replica;
        const message = `DynamoDB could not create the replica in ${regionName}`;
        throw controlPlaneError('aws', reason ? `${message}: ${reason}` : `${message}.`);
      }
      // Any other status of a new replica just means another round.
      return isCreation ? replica?.ReplicaStatus === 'ACTIVE' : !replica;
    },
    gaveUp: attempts =>
      isCreation
        ? `Gave up waiting for the ${regionName} replica to become ACTIVE after ${attempts} status checks. DynamoDB is still copying the table in the background; fetch the settings again later.`
        : `Gave up waiting for the ${regionName} replica to be deleted after ${attempts} status checks. DynamoDB is still deleting it; fetch the settings again later.`,
  });
}

interface Waiting {
  change: LongChange;
  textOf: (description: DescribeTableOutput, change: LongChange, elapsedMs: number) => string;
  /** Asked of every description; the table has to be active besides. */
  isDone: (description: DescribeTableOutput) => boolean;
  /**
   * Makes the message for when the attempts run out. It says that DynamoDB is still working,
   * because giving up here ends only the waiting.
   */
  gaveUp: (attempts: number) => string;
}

function waitForChange(
  client: TableSettingsClient,
  { options, elapsedMs, report }: SettingsStep,
  { change, textOf, isDone, gaveUp }: Waiting,
): Promise<DescribeTableOutput> {
  // The table's own status is checked too. A description without a `Table` would look like a
  // finished deletion, as nothing is found in it, but it has no `ACTIVE` status and so doesn't
  // count. With the default options this polls 720 times at 5 seconds, about an hour.
  return pollUntil(
    () => client.describeTable(),
    description => isDone(description) && description.Table?.TableStatus === 'ACTIVE',
    {
      maxPollAttempts: options.indexMaxPollAttempts,
      pollIntervalMs: options.indexPollIntervalMs,
      sleep: options.sleep,
      // The elapsed time is read anew at each poll, so the text fits the moment of the report.
      onPoll: (description, attempt) => report(attempt, textOf(description, change, elapsedMs())),
      timeoutMessage: gaveUp,
    },
  );
}
