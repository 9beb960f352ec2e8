/** A part of a stream: from one place in the changes of all tables up to another. */
export interface Shard {
  id: string;
  parentId: string | undefined;
  start: number;
  /** Absent while more can come. */
  end: number | undefined;
  /** Whether it has the change at this place. */
  has(place: number): boolean;
}

/** A stream begins with one shard. At every split two new ones take the place of all that were open. */
export function shardsOf(splits: readonly number[]): Shard[] {
  const shards: Shard[] = [];
  for (const [generation, start] of [0, ...splits].entries()) {
    const end = splits[generation];
    const parentId = shards.at(-1)?.id;
    const halves = generation === 0 ? 1 : 2;
    for (let half = 0; half < halves; half++) {
      const id = `shardId-${String(shards.length + 1).padStart(8, '0')}`;
      const has = (place: number) => place >= start && (end === undefined || place < end) && place % halves === half;
      shards.push({ id, parentId, start, end, has });
    }
  }
  return shards;
}
