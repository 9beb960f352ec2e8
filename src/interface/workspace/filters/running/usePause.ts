/*
 * Leads the menu command, a window-wide key listener and the returned function to the same
 * dispatch. The first two check that the tab is selected; the returned function does not.
 */
import { useContext, useEffect, useEffectEvent } from 'react';
import { type TabRecord, TabsContext } from '../../../state/tabs';
import { useCommand } from '../../../utils/useCommand';
import { isPauseKey } from './pauseKey';

/** Pauses the stream of the tab: by the returned function, from the menu, and with the Space bar. */
export function usePause({ streamId }: TabRecord, isSelected: boolean): () => void {
  const { dispatch } = useContext(TabsContext.storeContext);
  const pause = () => dispatch({ type: 'PAUSE_STREAM', streamId });

  useCommand('UI/PAUSE', () => isSelected && pause());

  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (!isSelected || !streamId || !isPauseKey(event)) return;
    // Space would otherwise scroll the page.
    event.preventDefault();
    pause();
  });
  // The effect event sees the latest props, so one listener lasts until unmount.
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);

  return pause;
}
