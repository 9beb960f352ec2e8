import { useContext } from 'react';
import { platform } from '../../platform';
import { notifyError } from '../../state/Notifications';
import { getSelectedTab, TabsContext } from '../../state/tabs';
import { GuidedTour } from '../../ui';
import { pageStorage } from '../../utils/pageStorage';
import { useStoredValue } from '../../utils/storage/useStoredValue';
import { useCommand } from '../../utils/useCommand';

const AWS_PROFILES_GUIDE = 'https://docs.aws.amazon.com/cli/latest/userguide/cli-configure-files.html';

const TUTORIAL_STEPS = [
  {
    element: '#profile-selector',
    text: 'Click here to change your active profile.<br><br> Sorvanta fetches the list of profiles from ~/.aws directory so if you want to add one, <button type="button" class="tour-link">use this guide</button>.',
  },
  {
    element: '#tables-selector',
    text: 'All tables available in the selected profile categorized by regions will be shown here.',
  },
  {
    element: '#tables-search',
    text: 'If you want to search for a particular table, just type its name here.',
  },
  {
    element: '#new-table-button',
    text: 'If you want to create a new table, click this + sign.',
  },
];

/** Shows a new user around, until the user ends the tour; also after a restart. */
export function FirstUseTour() {
  const { getState } = useContext(TabsContext.storeContext);
  const [isOpen, setOpen] = useStoredValue(pageStorage.isTourWanted);
  useCommand('UI/RUN_TUTORIAL', () => {
    // The filter bar has a tour of its own.
    pageStorage.isQueryTourWanted.write(true);
    setOpen(true);
  });
  function close(): void {
    setOpen(false);
    // Without a table in front that tour cannot follow, and later it would come in the middle of something else.
    if (!getSelectedTab(getState())?.tablePath) pageStorage.isQueryTourWanted.write(false);
  }
  return <GuidedTour steps={TUTORIAL_STEPS} isOpen={isOpen} onClose={close} onGuide={openGuide} />;
}

function openGuide(): void {
  platform.shell.openExternal(AWS_PROFILES_GUIDE).catch(error => notifyError(error, 'The guide could not be opened'));
}
