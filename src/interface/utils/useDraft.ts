import { type Dispatch, type SetStateAction, useEffect, useState } from 'react';

interface Draft {
  value: unknown;
  origin: unknown;
}

/** What stands in forms that are out of view, or in view. */
const drafts = new Map<string, Draft>();

/**
 * A state that is still there when the user leaves the form and comes back. It begins anew when `origin` is another one,
 * or after `forget`, which spares every later change and leaves a form in view as it is.
 */
export function useDraft<Value>(
  id: string,
  first: () => Value,
  origin?: unknown,
): [value: Value, change: Dispatch<SetStateAction<Value>>, forget: () => void] {
  const [value, setValue] = useState(() => {
    const draft = drafts.get(id);
    return draft && draft.origin === origin ? (draft.value as Value) : first();
  });
  useEffect(() => {
    drafts.set(id, { value, origin });
  }, [id, value, origin]);
  const forget = () => {
    if (drafts.get(id)?.value === value) drafts.delete(id);
  };
  return [value, setValue, forget];
}
