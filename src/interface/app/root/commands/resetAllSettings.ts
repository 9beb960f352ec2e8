import { platform } from '../../../platform';
import { notifyError } from '../../../state/Notifications';
import { reloadPage } from '../../../utils/reloadPage';
import { resetSettings } from '../../../utils/SettingsProvider';

/** What the page remembers beside the settings and forgets with them. Favourites and histories of items stay. */
const FORGOTTEN_KEYS = [
  'lastState',
  'SORVANTA_SINGLE_TABLE_DESIGNER_SETTINGS',
  'user_theme',
  'os_theme',
  'filterValues',
  'TABLE_SEARCH',
];

/** Puts every setting back to its default and starts the page anew. */
export async function resetAllSettings(): Promise<void> {
  localStorage.setItem('sorvantaHistory', '[]');
  for (const key of FORGOTTEN_KEYS) localStorage.removeItem(key);
  platform.channelClient.send('SET_AUTO_UPDATES', true);
  const { error } = await resetSettings().catch((failure: unknown) => ({ error: failure }));
  // After a reload nobody would learn that the key is still there.
  if (error) notifyError(error, 'The settings were reset, but the OpenAI key could not be removed');
  else reloadPage();
}
