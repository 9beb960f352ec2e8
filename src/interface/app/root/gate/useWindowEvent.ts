import { useEffect, useEffectEvent } from 'react';
import type { FilePromptRequest } from '../../../platform';

/** What the browser's side of the platform tells the page, by the name of the window event. */
interface PlatformEvents {
  /** Why the connection was lost. */
  'sorvanta:connection': string;
  /** Why a request that nobody waits for failed. */
  'sorvanta:backend-error': string;
  'sorvanta:file-prompt': FilePromptRequest;
}

export function useWindowEvent<N extends keyof PlatformEvents>(
  name: N,
  onEvent: (detail: PlatformEvents[N]) => void,
): void {
  const handle = useEffectEvent(onEvent);
  useEffect(() => {
    const listener = (event: Event) => handle((event as CustomEvent<PlatformEvents[N]>).detail);
    window.addEventListener(name, listener);
    return () => window.removeEventListener(name, listener);
  }, [name]);
}
