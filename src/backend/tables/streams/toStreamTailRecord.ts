/*
 * Turns a record of the stream service into the form that is sent to the page, with keys and
 * images as plain items.
 */
import type { _Record as StreamRecord } from '@aws-sdk/client-dynamodb-streams';
import type { StreamTailRecord } from '../../../shared/protocol/tableTools';
import { itemFromAttributeValues } from '../../../shared/values';
import { isoTime } from '../isoTime';

/**
 * An event name outside this list is passed on as UNKNOWN.
 */
const EVENT_NAMES = ['INSERT', 'MODIFY', 'REMOVE'] as const;

export function toStreamTailRecord(
  { eventID, eventName, dynamodb = {} }: StreamRecord,
  shardId: string,
): StreamTailRecord {
  // Missing keys become an empty item, but a missing image stays undefined: an INSERT, for one,
  // has no old image.
  const { Keys = {}, OldImage, NewImage, SequenceNumber } = dynamodb;
  return {
    eventId: eventID ?? `${shardId}#${SequenceNumber}`,
    eventName: EVENT_NAMES.find(name => name === eventName) ?? 'UNKNOWN',
    at: isoTime(dynamodb.ApproximateCreationDateTime),
    keys: itemFromAttributeValues(Keys),
    sequenceNumber: SequenceNumber,
    shardId,
    sizeBytes: dynamodb.SizeBytes,
    streamViewType: dynamodb.StreamViewType,
    oldImage: OldImage && itemFromAttributeValues(OldImage),
    newImage: NewImage && itemFromAttributeValues(NewImage),
  };
}
