/** So much of what is equal says where the difference stands. */
const CONTEXT = 20;

/** Where to begin with two texts, of which only so many characters are shown, so that one sees how they differ. */
export function startOfDifference(one: string, other: string, maxLength: number): number {
  let equal = 0;
  while (equal < one.length && one[equal] === other[equal]) equal += 1;
  return equal + CONTEXT < maxLength ? 0 : equal - CONTEXT;
}
