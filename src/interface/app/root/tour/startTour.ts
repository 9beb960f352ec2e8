/*
 * Runs the tour with driver.js over those controls that are on the page at the start. It can end
 * in two ways: the user closes it, which calls `onEnd`, or the caller aborts the signal, which
 * removes it silently.
 */
import { type DriveStep, driver } from 'driver.js';
import 'driver.js/dist/driver.css';
import './tour.css';
import { platform } from '../../../platform';
import { notifyError } from '../../../state/Notifications';

const AWS_PROFILES_GUIDE = 'https://docs.aws.amazon.com/cli/latest/userguide/cli-configure-files.html';

/** The texts are markup, written here and nowhere else. */
const TUTORIAL_STEPS: readonly (DriveStep & { element: string })[] = [
  {
    element: '#profile-selector',
    popover: {
      description:
        'Click here to change your active profile.<br><br> Sorvanta fetches the list of profiles from ~/.aws directory so if you want to add one, <button type="button" class="tour-link">use this guide</button>.',
    },
  },
  {
    element: '#tables-selector',
    popover: { description: 'All tables available in the selected profile categorized by regions will be shown here.' },
  },
  {
    element: '#tables-search',
    popover: { description: 'If you want to search for a particular table, just type its name here.' },
  },
  {
    element: '#new-table-button',
    popover: { description: 'If you want to create a new table, click this + sign.' },
  },
];

interface TourOptions {
  /** Takes the tour away. */
  signal: AbortSignal;
  /** Called when the user has ended it. */
  onEnd: () => void;
}

export function startTour({ signal, onEnd }: TourOptions): void {
  // The caller loads this module asynchronously and may have aborted meanwhile. A listener added
  // to an aborted signal is never called, so without this check the tour would open and stay.
  if (signal.aborted) return;
  const tour = driver({
    // A control whose screen is not there is not explained either.
    steps: TUTORIAL_STEPS.filter(({ element }) => document.querySelector(element)),
    showProgress: true,
    progressText: '{{current}} of {{total}}',
    overlayOpacity: 0.35,
    stagePadding: 4,
    stageRadius: 8,
    popoverClass: 'tour',
    // The link exists only as markup in a step's text, so its handler is attached when the popover
    // is rendered. Steps without a link are passed over.
    onPopoverRender: ({ description }) => {
      description.querySelector('.tour-link')?.addEventListener('click', openGuide);
    },
    // Destroying the tour on abort also ends up here. The signal is already aborted then, so
    // `onEnd` is not called and `GuidedTour` does not store the tour as finished.
    onDestroyed: () => !signal.aborted && onEnd(),
  });
  signal.addEventListener('abort', () => tour.destroy());
  tour.drive();
}

function openGuide(): void {
  platform.shell.openExternal(AWS_PROFILES_GUIDE).catch(error => notifyError(error, 'The guide could not be opened'));
}
