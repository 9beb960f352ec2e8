import { platform } from '../../../platform';
import { notifyError } from '../../../state/Notifications';
import { reloadPage } from '../../../utils/reloadPage';
import { setSetting } from '../../../utils/SettingsProvider';
import { resetPageStorage } from '../../../utils/storage/storedEntries';

/** Puts every setting back to its default and starts the page anew. When the backend fails, nothing changes. */
export async function resetAllSettings(): Promise<void> {
  const { error } = await platform.channelClient.invoke('RESET_SETTINGS').catch(asReply);
  if (error) return notifyError(error, 'The settings could not be reset');
  resetPageStorage();
  platform.channelClient.send('SET_AUTO_UPDATES', true);
  const removal = await setSetting('openaiApiKey', undefined).catch(asReply);
  // After a reload nobody would learn that the key is still there.
  if (removal.error) notifyError(removal.error, 'The settings were reset, but the OpenAI key could not be removed');
  else reloadPage();
}

function asReply(error: unknown): { error?: unknown } {
  return { error };
}
