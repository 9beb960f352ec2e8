/*
 * Shows the state, settings and size of one vector index as badges and a line of text. Whether the
 * index can be searched is decided once by isUsable and steers both the badge colour and the
 * warning.
 */
import type { VectorIndexDescription } from '../../../shared/protocol/tableTools';
import { Badge, Callout, HelperText } from '../../ui';
import { isUsable } from './vectorIndexes';

/** What AWS says about a vector index. */
export function IndexFacts({ index }: { index: VectorIndexDescription }) {
  const { IndexStatus, Backfilling, Dimensions, VectorAttribute, DistanceFunction, Projection } = index;
  const isReady = isUsable(index);
  // An attribute name or distance function that is missing is dropped before drawing, while a
  // missing projection is spelled out as Unknown.
  const facts = [
    `${Dimensions} dimensions`,
    VectorAttribute?.AttributeName,
    DistanceFunction,
    `Projection: ${Projection?.ProjectionType ?? 'Unknown'}`,
  ];
  return (
    <>
      <div className="flex flex-wrap gap-2">
        <Badge tone={isReady ? 'success' : 'warning'}>{Backfilling ? 'Backfilling' : IndexStatus}</Badge>
        {facts.filter(Boolean).map(fact => (
          <Badge key={fact} className="normal-case tracking-normal">
            {fact}
          </Badge>
        ))}
      </div>
      <IndexSize {...index} />
      {!isReady && (
        <Callout tone="warning">This index must be active and finish backfilling before you can search.</Callout>
      )}
    </>
  );
}

function IndexSize({ ItemCount, IndexSizeBytes }: VectorIndexDescription) {
  // Only an absent count hides the line; an empty index still shows 0 items.
  if (ItemCount === undefined) return null;
  // Counts 2 ** 20 bytes to the megabyte, so 1572864 bytes read as 1.5 MB.
  const size = IndexSizeBytes === undefined ? '' : `, ${(IndexSizeBytes / 2 ** 20).toFixed(1)} MB`;
  return (
    <HelperText>
      {`Approximately ${ItemCount.toLocaleString()} indexed items${size}. AWS refreshes these statistics about every six hours.`}
    </HelperText>
  );
}
