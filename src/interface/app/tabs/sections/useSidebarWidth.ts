import { useState } from 'react';
import { getSetting, setSetting } from '../../../utils/SettingsProvider';
import { clampSidebarWidth, type ResizableSidebarProps } from './ResizableSidebar';

const DEFAULT_WIDTH = 300;

/** The width that all side panels share. It is remembered when the user lets go of the edge. */
export function useSidebarWidth(): ResizableSidebarProps {
  const [width, setWidth] = useState(readWidth);
  return { width, onResize: setWidth, onResizeEnd: width => setSetting('sidebarWidth', width) };
}

function readWidth(): number {
  const stored: unknown = getSetting('sidebarWidth');
  return Number.isFinite(stored) ? clampSidebarWidth(Number(stored)) : DEFAULT_WIDTH;
}
