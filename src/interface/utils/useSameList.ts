import { useState } from 'react';

/** The list that was there before, as long as a new one has the same members: nothing is worked out from it again. */
export function useSameList<Member>(list: readonly Member[]): readonly Member[] {
  const [known, setKnown] = useState(list);
  const isSame = list.length === known.length && list.every((member, index) => member === known[index]);
  if (!isSame) setKnown(list);
  return isSame ? known : list;
}
