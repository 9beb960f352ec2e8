import { AwsError } from '../AwsError';
import type { Members } from '../awsCall';
import type { Attribute, Item } from './dynalite';
import { keyOf, type TableEngine, type TableOperation } from './TableEngine';
import type { Change } from './TableJournal';

/** A place in the changes of one stream. */
interface Iterator {
  streamArn: string;
  position: number;
}

const SHARD_ID = 'shardId-00000001';
/** Sequence numbers are long, and compared as numbers. */
const FIRST_SEQUENCE_NUMBER = 100_000_000_000_000_000_000n;

/** DynamoDB Streams: every stream has one shard that never closes. Other ways of a stream have to be scripted. */
export function streamOperations(engine: TableEngine): Record<string, TableOperation> {
  const { changes } = engine.journal;
  return {
    DescribeStream: async ({ StreamArn }) => {
      const tableName = /:table\/([^/]+)\/stream\//.exec(String(StreamArn))?.[1] ?? '';
      const { KeySchema, StreamSpecification } = await engine.table(tableName);
      const { StreamViewType, StreamEnabled } = (StreamSpecification ?? {}) as Members;
      const shard = { ShardId: SHARD_ID, SequenceNumberRange: { StartingSequenceNumber: sequenceNumber(0) } };
      return {
        StreamDescription: {
          StreamArn,
          StreamLabel: String(StreamArn).replace(/^.*\/stream\//, ''),
          StreamStatus: StreamEnabled ? 'ENABLED' : 'DISABLED',
          StreamViewType,
          TableName: tableName,
          KeySchema,
          Shards: [shard],
        },
      };
    },
    GetShardIterator: input => ({ ShardIterator: writeIterator(startOf(changes, input)) }),
    GetRecords: ({ ShardIterator, Limit }) => {
      const { streamArn, position } = readIterator(ShardIterator);
      const end = position + Number(Limit ?? 1000);
      const records = changes
        .map((change, index) => ({ change, index }))
        .slice(position, end)
        .filter(({ change }) => change.streamArn === streamArn)
        .map(({ change, index }) => toRecord(change, index, engine.place.region));
      const next = { streamArn, position: Math.min(end, changes.length) };
      return { Records: records, NextShardIterator: writeIterator(next) };
    },
  };
}

function startOf(changes: readonly Change[], input: Members): Iterator {
  const streamArn = String(input.StreamArn);
  const given = Number(BigInt(String(input.SequenceNumber ?? FIRST_SEQUENCE_NUMBER)) - FIRST_SEQUENCE_NUMBER);
  switch (input.ShardIteratorType) {
    case 'LATEST':
      return { streamArn, position: changes.length };
    case 'AT_SEQUENCE_NUMBER':
      return { streamArn, position: given };
    case 'AFTER_SEQUENCE_NUMBER':
      return { streamArn, position: given + 1 };
    default:
      return { streamArn, position: 0 };
  }
}

function toRecord({ table, before, after, time }: Change, index: number, region: string): Members {
  const { StreamViewType: view } = table.StreamSpecification as { StreamViewType: string };
  const keys: Item = keyOf((after ?? before) as Item, table);
  const images: Record<string, Record<string, Attribute>> = {
    ...(before && /OLD/.test(view) && { OldImage: before }),
    ...(after && /NEW/.test(view) && { NewImage: after }),
  };
  return {
    eventID: sequenceNumber(index),
    eventName: before ? (after ? 'MODIFY' : 'REMOVE') : 'INSERT',
    eventSource: 'aws:dynamodb',
    awsRegion: region,
    dynamodb: {
      ApproximateCreationDateTime: time,
      Keys: keys,
      ...images,
      SequenceNumber: sequenceNumber(index),
      SizeBytes: JSON.stringify([keys, images]).length,
      StreamViewType: view,
    },
  };
}

function sequenceNumber(index: number): string {
  return String(FIRST_SEQUENCE_NUMBER + BigInt(index));
}

function writeIterator(iterator: Iterator): string {
  return Buffer.from(JSON.stringify(iterator)).toString('base64');
}

function readIterator(text: unknown): Iterator {
  try {
    return JSON.parse(Buffer.from(String(text), 'base64').toString());
  } catch {
    throw new AwsError('ValidationException', 'Invalid ShardIterator');
  }
}
