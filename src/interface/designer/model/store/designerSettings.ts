/*
 * Reads and changes the designer's settings, stored together as one record; the defaults count
 * only while nothing is stored.
 */
import { pageStorage } from '../../../utils/pageStorage';
import type { DesignerSettings } from '../types';

export const DESIGNER_SETTINGS_DEFAULTS = {
  attributesTruncateLength: 100,
  entityTypeAttributePosition: 'After Primary Index',
} as const satisfies DesignerSettings;

export function readDesignerSettings(): DesignerSettings {
  return pageStorage.designerSettings.read() ?? DESIGNER_SETTINGS_DEFAULTS;
}

export function setDesignerSetting<K extends keyof DesignerSettings>(key: K, value: DesignerSettings[K]): void {
  // The first change also stores the defaults of the other settings.
  pageStorage.designerSettings.write({ ...readDesignerSettings(), [key]: value });
}
