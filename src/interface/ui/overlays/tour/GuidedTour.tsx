import { useEffect, useEffectEvent } from 'react';
import type { TourStep } from './startTour';

export interface GuidedTourProps {
  steps: readonly TourStep[];
  isOpen: boolean;
  onClose: () => void;
  /** Opens the guide that a step links to. */
  onGuide?: () => void;
}

/** Explains one control after the other, each with a light on it. */
export function GuidedTour({ steps, isOpen, onClose, onGuide }: GuidedTourProps) {
  const close = useEffectEvent(onClose);
  const openGuide = useEffectEvent(() => onGuide?.());

  useEffect(() => {
    if (!isOpen) return;
    const life = new AbortController();
    void import('./startTour').then(({ startTour }) =>
      startTour({ steps, signal: life.signal, onEnd: () => close(), onGuide: () => openGuide() }),
    );
    return () => life.abort();
  }, [isOpen, steps]);
  return null;
}
