/*
 * Finds, moves and resizes the browser window that shows a session's page. Each function first
 * asks the browser which window that is, because a change is addressed by window id and not by
 * page.
 */
import type { CDPSession } from 'puppeteer-core/internal/api/CDPSession.js';
import type { Bounds, WindowOptions } from '../types';

export interface WindowPlace extends Bounds {
  state: 'normal' | 'minimized' | 'maximized' | 'fullscreen';
}

export async function readPlace(session: CDPSession): Promise<WindowPlace> {
  const { bounds } = await session.send('Browser.getWindowForTarget');
  // A value the browser leaves out counts as 0, and a missing state as normal, so callers get a
  // complete place.
  const { left = 0, top = 0, width = 0, height = 0, windowState = 'normal' } = bounds;
  return { x: left, y: top, width, height, state: windowState };
}

export async function applyPlace(session: CDPSession, window: WindowOptions): Promise<void> {
  const { x, y, width, height, isMaximized } = window;
  const { windowId } = await session.send('Browser.getWindowForTarget');
  // A position goes along only when both coordinates are known. With x = 10 and no y, only the
  // size is set.
  const position = x === undefined || y === undefined ? {} : { left: x, top: y };
  await session.send('Browser.setWindowBounds', { windowId, bounds: { ...position, width, height } });
  // The browser refuses a state and bounds in one call.
  if (isMaximized) await setState(session, 'maximized');
}

export async function setState(session: CDPSession, windowState: WindowPlace['state']): Promise<void> {
  const { windowId } = await session.send('Browser.getWindowForTarget');
  await session.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
}
