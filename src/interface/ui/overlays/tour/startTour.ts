import { driver } from 'driver.js';
import 'driver.js/dist/driver.css';
import './tour.css';

export interface TourStep {
  /** The selector of the control that the step explains. */
  element: string;
  /** Markup, written in the program and nowhere else. A button of the class `tour-link` opens the guide. */
  text: string;
}

interface TourOptions {
  steps: readonly TourStep[];
  /** Takes the tour away. */
  signal: AbortSignal;
  /** Called when the user has ended it. */
  onEnd: () => void;
  onGuide?: (() => void) | undefined;
}

/** Milliseconds until a tour looks again for its controls. */
const PAUSE = 200;

let lastTour: Promise<void> = Promise.resolve();

/** Starts the tour when its controls are there and no other tour is on the screen any more. */
export async function startTour(options: TourOptions): Promise<void> {
  const { steps, signal } = options;
  // On a slow machine the window may still be empty.
  while (!signal.aborted && !steps.some(({ element }) => findOnScreen(element))) {
    await new Promise(resolve => setTimeout(resolve, PAUSE));
  }
  lastTour = lastTour.then(() => showTour(options));
  return lastTour;
}

/** Ends with the tour. */
function showTour({ steps, signal, onEnd, onGuide }: TourOptions): Promise<void> {
  // A control whose screen is not there is not explained either.
  const shown = steps.filter(({ element }) => findOnScreen(element));
  if (signal.aborted || shown.length === 0) return Promise.resolve();
  return new Promise(resolve => {
    const tour = driver({
      steps: shown.map(({ element, text }) => ({
        // A control may go for a while; its light comes back with it.
        element: () => findOnScreen(element) as Element,
        popover: { description: text },
      })),
      showProgress: true,
      progressText: '{{current}} of {{total}}',
      overlayOpacity: 0.35,
      stagePadding: 4,
      stageRadius: 8,
      popoverClass: 'tour',
      onPopoverRender: ({ description }) => {
        description.querySelector('.tour-link')?.addEventListener('click', () => onGuide?.());
      },
      onDestroyed: () => {
        if (!signal.aborted) onEnd();
        resolve();
      },
    });
    signal.addEventListener('abort', () => tour.destroy());
    tour.drive();
  });
}

/** Each tab has controls of its own behind the one in front. */
function findOnScreen(selector: string): Element | undefined {
  return [...document.querySelectorAll(selector)].find(element => element.checkVisibility());
}
