import pLimit from 'p-limit';
import { logger } from '../../logging/logger';
import { membersOf } from '../foreignData';
import { settingsStore } from '../settings/settingsStore';

const SETTING = 'openedRegions';

/** Two changes at once would each write the list that the other has not seen. */
const inOrder = pLimit(1);

/** The regions that the user keeps open in the sidebar. */
export async function readOpenedRegions(profileKey: string): Promise<string[]> {
  try {
    return regionNames(membersOf(await settingsStore.getItem(SETTING))[profileKey]);
  } catch (error) {
    logger.warn('Failed to read opened regions', error);
    return [];
  }
}

export function saveOpenedRegions(profileKey: string, regions: unknown): Promise<void> {
  return inOrder(async () => {
    const opened = new Map(Object.entries(membersOf(await settingsStore.getItem(SETTING))));
    const names = regionNames(regions);
    if (names.length > 0) opened.set(profileKey, names);
    else opened.delete(profileKey);
    await settingsStore.setItem(SETTING, Object.fromEntries(opened));
  });
}

function regionNames(value: unknown): string[] {
  const names = Array.isArray(value) ? value.filter(name => typeof name === 'string' && name.trim() !== '') : [];
  return [...new Set(names)];
}
