import { setTimeout as sleep } from 'node:timers/promises';
import type { DynamoDBStreams } from '@aws-sdk/client-dynamodb-streams';
import type { ControlPlaneError } from '../../../shared/protocol/tableSettings';
import type {
  StreamPosition,
  StreamShard,
  StreamTailEvent,
  StreamTailRecord,
} from '../../../shared/protocol/tableTools';
import { controlPlaneError } from '../../../shared/text/controlPlaneError';
import { logger } from '../../logging/logger';
import { toControlPlaneError } from '../toControlPlaneError';
import { describeShards } from './describeStream';
import { toStreamTailRecord } from './toStreamTailRecord';

export const STREAM_TAIL_DEFAULTS = {
  /** The wait after everything was read. */
  pollIntervalMs: 1_500,
  /** The wait while more is there to read. */
  catchUpIntervalMs: 100,
  /** How long a list of shards is believed. */
  redescribeIntervalMs: 30_000,
  /** As many as DynamoDB gives at most. */
  recordsPerRequest: 1_000,
};
export type StreamTailOptions = typeof STREAM_TAIL_DEFAULTS;

/** Many shards together have more than a browser takes in one message. As DynamoDB counts the items. */
const ENOUGH_BYTES = 1_000_000;

/** In a row, on one shard, of failures that may pass. */
const MAX_FAILURES = 5;
const FINAL_KINDS: readonly string[] = ['access-denied', 'not-found', 'unsupported'];

const TURNED_OFF = controlPlaneError(
  'validation',
  'This stream was turned off, so no more changes come. If the table has a new one, start again to follow it.',
  { code: 'STREAM_DISABLED' },
);

interface TailedShard {
  shardId: string;
  parentShardId: string | undefined;
  /** Where reading begins. */
  position: StreamPosition;
  iterator?: string | undefined;
  lastSequenceNumber?: string | undefined;
  isClosed: boolean;
  failures: number;
}

export interface TailedStream {
  streamArn: string;
  shards: readonly StreamShard[];
  position: StreamPosition;
  /** Asked before every look at the stream, so that new credentials are used. */
  client(): DynamoDBStreams;
  /** Resolves when whoever is told can take more. */
  untilRoom(): Promise<void>;
  report(news: Pick<StreamTailEvent, 'records' | 'shards' | 'error'>): void;
}

/** Follows the changes of one stream, across the splits of its shards. */
export class StreamTail {
  readonly #shards = new Map<string, TailedShard>();
  #listedAt = Date.now();
  #mustListShards = false;
  /** It holds what it has for a day, and nothing will come. */
  #isTurnedOff = false;
  /** The page does not know them as they are now. */
  #haveShardsChanged = true;

  constructor(
    private readonly stream: TailedStream,
    private readonly options: StreamTailOptions,
  ) {
    this.#addShards(stream.shards, stream.position);
  }

  /** Ends with the signal, or after a failure that cannot pass, which is reported. */
  async run(signal: AbortSignal): Promise<void> {
    while (!signal.aborted) {
      const { records, isCaughtUp, error } = await this.#poll(signal);
      if (signal.aborted) return;
      const shards = this.#haveShardsChanged || error ? this.#shardList() : undefined;
      if (records.length > 0 || shards) this.stream.report({ records, shards, error });
      this.#haveShardsChanged = false;
      if (error) return;
      const pause = isCaughtUp ? this.options.pollIntervalMs : this.options.catchUpIntervalMs;
      await sleep(pause, undefined, { signal }).catch(() => {});
    }
  }

  async #poll(signal: AbortSignal) {
    const records: StreamTailRecord[] = [];
    let isCaughtUp = true;
    let error: ControlPlaneError | undefined;
    try {
      const client = this.stream.client();
      await this.#renewShards(client);
      for (const shard of this.#openShards()) {
        await this.stream.untilRoom();
        if (signal.aborted) break;
        const found = await this.#read(client, shard);
        records.push(...found);
        if (found.length >= this.options.recordsPerRequest) isCaughtUp = false;
        const bytes = records.reduce((sum, { sizeBytes = 0 }) => sum + sizeBytes, 0);
        if (bytes > ENOUGH_BYTES) this.stream.report({ records: records.splice(0) });
      }
      if (this.#openShards().length === 0) {
        if (this.#isTurnedOff) throw TURNED_OFF;
        this.#mustListShards = true;
      }
    } catch (failure) {
      error = toStreamTailError(failure);
    }
    return { records, isCaughtUp, error };
  }

  /** Lists the shards again when there may be new ones. Fails only for good. */
  async #renewShards(client: DynamoDBStreams): Promise<void> {
    const now = Date.now();
    if (!this.#mustListShards && now - this.#listedAt < this.options.redescribeIntervalMs) return;
    try {
      const { shards, status } = await describeShards(client, this.stream.streamArn);
      this.#isTurnedOff = status === 'DISABLED';
      this.#listedAt = now;
      this.#mustListShards = false;
      // What a child has from before it was found is news too.
      this.#addShards(shards, 'TRIM_HORIZON');
    } catch (failure) {
      if (isFinal(failure)) throw failure;
      logger.warn('Stream tail re-describe failed', toStreamTailError(failure).code);
    }
  }

  /** Reads on where the last time ended. Fails only for good. */
  async #read(client: DynamoDBStreams, shard: TailedShard): Promise<StreamTailRecord[]> {
    try {
      shard.iterator ??= await this.#findPlace(client, shard);
      if (!shard.iterator) {
        this.#close(shard);
        return [];
      }
      const { Records = [], NextShardIterator } = await client.getRecords({
        ShardIterator: shard.iterator,
        Limit: this.options.recordsPerRequest,
      });
      shard.failures = 0;
      shard.iterator = NextShardIterator;
      const records = Records.map(record => toStreamTailRecord(record, shard.shardId));
      shard.lastSequenceNumber = records.at(-1)?.sequenceNumber ?? shard.lastSequenceNumber;
      if (!NextShardIterator) this.#close(shard);
      return records;
    } catch (failure) {
      this.#recover(shard, failure);
      return [];
    }
  }

  async #findPlace(client: DynamoDBStreams, shard: TailedShard): Promise<string | undefined> {
    const { shardId: ShardId, position, lastSequenceNumber: SequenceNumber } = shard;
    const place = SequenceNumber
      ? ({ ShardIteratorType: 'AFTER_SEQUENCE_NUMBER', SequenceNumber } as const)
      : { ShardIteratorType: position };
    const { ShardIterator } = await client.getShardIterator({ StreamArn: this.stream.streamArn, ShardId, ...place });
    return ShardIterator;
  }

  /** Has the next look go on as well as it can. */
  #recover(shard: TailedShard, failure: unknown): void {
    if (isFinal(failure)) throw failure;
    const { code = '' } = toStreamTailError(failure);
    const isTrimmed = /TrimmedDataAccess/i.test(code);
    if (isTrimmed || /ExpiredIterator/i.test(code)) {
      shard.iterator = undefined;
      if (isTrimmed) Object.assign(shard, { lastSequenceNumber: undefined, position: 'TRIM_HORIZON' });
      return;
    }
    shard.failures += 1;
    logger.warn('Stream tail GetRecords failed', shard.shardId, code);
    if (shard.failures >= MAX_FAILURES) throw failure;
  }

  #close(shard: TailedShard): void {
    shard.isClosed = true;
    this.#haveShardsChanged = true;
    // Its children are not known yet.
    this.#mustListShards = true;
  }

  #addShards(shards: readonly StreamShard[], position: StreamPosition): void {
    for (const { shardId, parentShardId } of shards) {
      if (this.#shards.has(shardId)) continue;
      this.#shards.set(shardId, { shardId, parentShardId, position, isClosed: false, failures: 0 });
      this.#haveShardsChanged = true;
    }
  }

  #openShards(): TailedShard[] {
    return [...this.#shards.values()].filter(shard => !shard.isClosed);
  }

  #shardList(): StreamShard[] {
    return [...this.#shards.values()].map(({ shardId, parentShardId, isClosed }) => ({
      shardId,
      parentShardId,
      open: !isClosed,
    }));
  }
}

export function toStreamTailError(failure: unknown): ControlPlaneError {
  return toControlPlaneError(failure, 'STREAM_TAIL_FAILED');
}

function isFinal(failure: unknown): boolean {
  return FINAL_KINDS.includes(toStreamTailError(failure).kind);
}
