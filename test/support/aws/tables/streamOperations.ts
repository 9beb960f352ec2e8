/*
 * Serves DynamoDB Streams from the engine's journal, a single list with the changes of all tables.
 * Everything rests on positions in that list: a sequence number is a position plus a large
 * constant, a shard covers a range of positions, and an iterator is a position packed into text
 * with its stream and shard. A reader describes the stream, gets an iterator for a shard and then
 * follows the iterators that GetRecords returns. No state of a reader is kept here, so an iterator
 * can be used more than once.
 */
import { AwsError } from '../AwsError';
import type { Members } from '../awsCall';
import type { Attribute, Item } from './dynalite';
import { shardsOf } from './streamShards';
import { keyOf, type TableEngine, type TableOperation } from './TableEngine';
import type { Change } from './TableJournal';

/** A place in the changes of one stream. */
interface Iterator {
  streamArn: string;
  shardId: string;
  /**
   * Counts the changes of all tables, not just those of this stream.
   */
  position: number;
}

/** Sequence numbers are long, and compared as numbers. */
const FIRST_SEQUENCE_NUMBER = 100_000_000_000_000_000_000n;

/** DynamoDB Streams. Their shards are split when a test says so; other ways of a stream have to be scripted. */
export function streamOperations(engine: TableEngine): Record<string, TableOperation> {
  // Both arrays are held for good, so the journal has to change them in place. A new array would
  // not be seen here.
  const { changes, splits } = engine.journal;
  return {
    DescribeStream: async ({ StreamArn }) => {
      const tableName = /:table\/([^/]+)\/stream\//.exec(String(StreamArn))?.[1] ?? '';
      const { KeySchema, StreamSpecification } = await engine.table(tableName);
      const { StreamViewType, StreamEnabled } = (StreamSpecification ?? {}) as Members;
      // Splits are positions in the shared list, so every stream shows the same shards.
      const Shards = shardsOf(splits).map(({ id: ShardId, parentId: ParentShardId, start, end }) => {
        const StartingSequenceNumber = sequenceNumber(start);
        const ended = end !== undefined && { EndingSequenceNumber: sequenceNumber(end) };
        return { ShardId, ParentShardId, SequenceNumberRange: { StartingSequenceNumber, ...ended } };
      });
      return {
        StreamDescription: {
          StreamArn,
          StreamLabel: String(StreamArn).replace(/^.*\/stream\//, ''),
          StreamStatus: StreamEnabled ? 'ENABLED' : 'DISABLED',
          StreamViewType,
          TableName: tableName,
          KeySchema,
          Shards,
        },
      };
    },
    GetShardIterator: input => ({ ShardIterator: writeIterator(startOf(changes, input)) }),
    GetRecords: ({ ShardIterator, Limit }) => {
      const { streamArn, shardId, position } = readIterator(ShardIterator);
      const shard = shardsOf(splits).find(({ id }) => id === shardId);
      // The limit counts places before the filter below. With a limit of 2 and two changes of
      // another table in front, the page is empty and the next one starts at 2, so readers must go
      // on after an empty page.
      const end = Math.min(position + Number(Limit ?? 1000), shard?.end ?? changes.length);
      // The index is attached before slicing, because shards and sequence numbers need the place
      // in the whole list.
      const records = changes
        .map((change, index) => ({ change, index }))
        .slice(position, end)
        .filter(({ change, index }) => change.streamArn === streamArn && shard?.has(index))
        .map(({ change, index }) => toRecord(change, index, engine.place.region));
      // An open shard has no end and so keeps giving iterators. A position past the end of a
      // closed shard is cut back to that end, which finishes it too.
      const isOver = end === shard?.end;
      return {
        Records: records,
        ...(!isOver && { NextShardIterator: writeIterator({ streamArn, shardId, position: end }) }),
      };
    },
  };
}

function startOf(changes: readonly Change[], input: Members): Iterator {
  const place = { streamArn: String(input.StreamArn), shardId: String(input.ShardId) };
  // Turns a sequence number back into a position: the constant plus 5 gives 5. The subtraction is
  // done in BigInt because a plain number cannot hold such values exactly.
  const given = Number(BigInt(String(input.SequenceNumber ?? FIRST_SEQUENCE_NUMBER)) - FIRST_SEQUENCE_NUMBER);
  switch (input.ShardIteratorType) {
    case 'LATEST':
      return { ...place, position: changes.length };
    case 'AT_SEQUENCE_NUMBER':
      return { ...place, position: given };
    case 'AFTER_SEQUENCE_NUMBER':
      return { ...place, position: given + 1 };
    // Starts at 0 even for a later shard, since the shard's own test leaves out the places before
    // its start.
    default:
      return { ...place, position: 0 };
  }
}

function toRecord({ table, before, after, time }: Change, index: number, region: string): Members {
  const { StreamViewType: view } = table.StreamSpecification as { StreamViewType: string };
  // A removed item has only the state before and an inserted one only the state after, so the key
  // comes from whichever exists.
  const keys: Item = keyOf((after ?? before) as Item, table);
  // NEW_AND_OLD_IMAGES matches both patterns and KEYS_ONLY neither.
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
    // Text that does not hold JSON is answered with an AWS error instead of a SyntaxError.
    throw new AwsError('ValidationException', 'Invalid ShardIterator');
  }
}
