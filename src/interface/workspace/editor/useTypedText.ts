import { useEffect } from 'react';
import { createStore } from '../../utils/createStore';
import { useUnsavedWarning } from './useUnsavedWarning';

/** In how many places the page holds text that was typed and does not even wait to be saved. */
export const typedTexts = createStore((count: number, change: 1 | -1) => count + change, 0);

/** For such a place: the browser asks before the text goes with the page, and the next start tells when it has. */
export function useTypedText(isThere: boolean): void {
  useUnsavedWarning(isThere);
  useEffect(() => {
    if (!isThere) return undefined;
    typedTexts.dispatch(1);
    return () => void typedTexts.dispatch(-1);
  }, [isThere]);
}
