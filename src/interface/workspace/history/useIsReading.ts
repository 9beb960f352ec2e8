/*
 * Turns scroll and focus events of the whole document into one boolean for a list, with listeners
 * that stay until the ref object changes or the component unmounts.
 */
import { type RefObject, useEffect, useState } from 'react';

/** Whether somebody has scrolled the area around a list, or has the focus in the list. */
export function useIsReading(list: RefObject<HTMLElement | null>): boolean {
  const [isScrolled, setScrolled] = useState(false);
  const [isFocused, setFocused] = useState(false);
  useEffect(() => {
    const life = new AbortController();
    // Scroll events of elements do not bubble, so the document hears them in the capture phase
    // only.
    const options = { capture: true, signal: life.signal };
    const isAround = (target: EventTarget | null): target is HTMLElement =>
      target instanceof HTMLElement && target.contains(list.current);
    document.addEventListener('scroll', ({ target }) => isAround(target) && setScrolled(target.scrollTop > 0), options);
    document.addEventListener(
      'focusin',
      ({ target }) => setFocused(Boolean(list.current?.contains(target as Node))),
      options,
    );
    return () => life.abort();
  }, [list]);
  return isScrolled || isFocused;
}
