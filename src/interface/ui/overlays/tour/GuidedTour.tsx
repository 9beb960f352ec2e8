import { useEffect, useEffectEvent } from 'react';
import type { TourStep } from './startTour';

export interface GuidedTourProps {
  steps: readonly TourStep[];
  isOpen: boolean;
  onClose: () => void;
  /** Opens the guide that a step links to. */
  onGuide?: () => void;
}

let loading: Promise<typeof import('./startTour')> | undefined;

/** One import for all tours: two of the same module may end in any order, and the tours would come in that order. */
function loadTours() {
  loading ??= import('./startTour').catch(error => {
    // The next tour tries again.
    loading = undefined;
    throw error;
  });
  return loading;
}

/** Explains one control after the other, each with a light on it. */
export function GuidedTour({ steps, isOpen, onClose, onGuide }: GuidedTourProps) {
  const close = useEffectEvent(onClose);
  const openGuide = useEffectEvent(() => onGuide?.());

  useEffect(() => {
    if (!isOpen) return;
    const life = new AbortController();
    void loadTours().then(({ startTour }) =>
      startTour({ steps, signal: life.signal, onEnd: () => close(), onGuide: () => openGuide() }),
    );
    return () => life.abort();
  }, [isOpen, steps]);
  return null;
}
