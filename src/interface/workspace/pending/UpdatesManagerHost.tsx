import { useEffect } from 'react';
import { platform } from '../../platform';
import type { UpdatesManager } from '../types';
import { useUpdatesManager } from './useUpdatesManager';

/** Keeps the window's manager of writes, whatever the window shows, and hands it out. */
export function UpdatesManagerHost({ onManager }: { onManager: (manager: UpdatesManager) => void }) {
  const manager = useUpdatesManager(platform.channelClient);
  useEffect(() => onManager(manager), [manager, onManager]);
  return null;
}
