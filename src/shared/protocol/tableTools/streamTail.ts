import type { Item } from '../../values/types';
import type { Outcome } from '../outcome';
import type { ControlPlaneError } from '../tableSettings';

/** "LATEST" begins with the next change, "TRIM_HORIZON" with the oldest one kept. */
export type StreamPosition = 'LATEST' | 'TRIM_HORIZON';

export type StreamTailRequest =
  | { action: 'describe'; tablePath: string }
  | { action: 'start'; tablePath: string; position: StreamPosition }
  | { action: 'stop'; sessionId: string; tablePath?: string | undefined };

export type StreamTailReply = { tablePath?: string | undefined } & (
  | ({ action: 'describe' } & Outcome<{ description: StreamDescription }, ControlPlaneError>)
  | ({ action: 'start' } & Outcome<{ sessionId: string; position: StreamPosition }, ControlPlaneError>)
  | { action: 'stop'; error?: ControlPlaneError | undefined }
);

export interface StreamDescription {
  tableName: string;
  streamEnabled: boolean;
  streamArn?: string | undefined;
  streamLabel?: string | undefined;
  streamViewType?: string | undefined;
  streamStatus?: string | undefined;
  shards: StreamShardInfo[];
}

export interface StreamShard {
  shardId: string;
  parentShardId?: string | undefined;
  /** More records can come. */
  open: boolean;
}

export interface StreamShardInfo extends StreamShard {
  startingSequenceNumber?: string | undefined;
  endingSequenceNumber?: string | undefined;
}

/** What one look at the stream brought. */
export interface StreamTailEvent {
  sessionId: string;
  tablePath: string;
  records: StreamTailRecord[];
  /** ISO 8601. */
  polledAt: string;
  /** All shards of the session, when they changed. */
  shards?: StreamShard[] | undefined;
  /** Ended the session. */
  error?: ControlPlaneError | undefined;
}

/** One change of an item. The stream's view type decides which images it has. */
export interface StreamTailRecord {
  eventId: string;
  eventName: 'INSERT' | 'MODIFY' | 'REMOVE' | 'UNKNOWN';
  /** ISO 8601. */
  at?: string | undefined;
  keys: Item;
  sequenceNumber?: string | undefined;
  shardId: string;
  sizeBytes?: number | undefined;
  streamViewType?: string | undefined;
  oldImage?: Item | undefined;
  newImage?: Item | undefined;
}
