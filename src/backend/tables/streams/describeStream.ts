/*
 * Finds out whether a table has a stream and which shards that stream consists of. The table's own
 * description comes first, and only an enabled stream with an ARN leads to calls to the stream
 * service. Those calls go page by page, and their answers are merged into one status, one view
 * type and one list of shards. The client for them is built anew from the table's profile and
 * region, and a tail uses the same function for its reads.
 */
import type { DynamoDBStreams } from '@aws-sdk/client-dynamodb-streams';
import type { StreamDescription, StreamShardInfo } from '../../../shared/protocol/tableTools';
import { streamsClient } from '../../connections/awsClients';
import { withCredentialRefresh } from '../../connections/credentials/refresh/runWithCredentialRefresh';
import { isAwsEndpoint } from '../../connections/endpoints/isAwsEndpoint';
import type { DynamoTable } from '../../connections/table/DynamoTable';

const PAGE_SIZE = 100;
/**
 * With 100 shards a page this ends the loop after 5,000 shards, and the result holds those read so
 * far.
 */
const MAX_PAGES = 50;

/** The client for the table's stream, with the credentials of this moment. Other endpoints serve the streams of their tables. */
export function streamsClientOf(table: DynamoTable): DynamoDBStreams {
  const { region, profile } = table;
  const { name, credentials, endpointUrl } = profile;
  // DynamoDB serves streams from other hosts than tables, so an AWS endpoint that was set for
  // tables is not passed on.
  const endpoint = isAwsEndpoint(endpointUrl) ? undefined : endpointUrl;
  const timeouts = { connectTimeoutMs: 5_000, timeoutMs: 10_000 };
  return withCredentialRefresh(streamsClient({ profile: name, region, credentials, endpoint, ...timeouts }), profile);
}

export async function describeTableStream(table: DynamoTable): Promise<StreamDescription> {
  const { tableName } = table;
  const { Table } = await table.sdk.describeTable({ TableName: tableName });
  const { LatestStreamArn, LatestStreamLabel, StreamSpecification } = Table ?? {};
  const streamViewType = StreamSpecification?.StreamViewType;
  // Both are checked because DynamoDB still names the latest ARN after a stream was disabled. The
  // result then has no streamArn, which is what a start looks at to refuse.
  if (!StreamSpecification?.StreamEnabled || !LatestStreamArn) {
    return { tableName, streamEnabled: false, streamViewType, shards: [] };
  }
  const stream = await describeShards(streamsClientOf(table), LatestStreamArn);
  return {
    tableName,
    streamEnabled: true,
    streamArn: LatestStreamArn,
    streamLabel: LatestStreamLabel,
    streamStatus: stream.status,
    streamViewType: stream.viewType ?? streamViewType,
    shards: stream.shards,
  };
}

interface StreamShards {
  status: string | undefined;
  viewType: string | undefined;
  shards: StreamShardInfo[];
}

/** Gives each shard once, parents before their children. */
export async function describeShards(client: DynamoDBStreams, StreamArn: string): Promise<StreamShards> {
  // A Map keeps the order in which ids were first added, so the list has the order of the
  // service's answers.
  const shards = new Map<string, StreamShardInfo>();
  const stream: Omit<StreamShards, 'shards'> = { status: undefined, viewType: undefined };
  let start: string | undefined;
  // A stream of 250 shards in full pages takes three calls, for 100, 100 and 50.
  for (let page = 0; page < MAX_PAGES; page++) {
    const answer = await client.describeStream({ StreamArn, Limit: PAGE_SIZE, ExclusiveStartShardId: start });
    const { StreamStatus, StreamViewType, Shards = [], LastEvaluatedShardId } = answer.StreamDescription ?? {};
    // A page that leaves the status out does not wipe what an earlier page said.
    stream.status = StreamStatus ?? stream.status;
    stream.viewType = StreamViewType ?? stream.viewType;
    for (const { ShardId, ParentShardId, SequenceNumberRange } of Shards) {
      if (!ShardId || shards.has(ShardId)) continue;
      // A shard gets its ending number when it closes, so a missing one means that it is open.
      const { StartingSequenceNumber, EndingSequenceNumber } = SequenceNumberRange ?? {};
      shards.set(ShardId, {
        shardId: ShardId,
        parentShardId: ParentShardId,
        open: !EndingSequenceNumber,
        startingSequenceNumber: StartingSequenceNumber,
        endingSequenceNumber: EndingSequenceNumber,
      });
    }
    // An id that comes back unchanged would fetch the same page again until the limit of pages.
    if (!LastEvaluatedShardId || LastEvaluatedShardId === start) break;
    start = LastEvaluatedShardId;
  }
  return { ...stream, shards: [...shards.values()] };
}
