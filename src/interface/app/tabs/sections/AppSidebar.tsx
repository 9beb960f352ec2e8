/*
 * Draws a column of icon buttons from SIDEBAR_SECTIONS and hands a click back through
 * onSectionChange. It keeps no state of its own, so the pressed button changes only when the
 * parent passes another activeSection. A section that has no entry in the list, such as NEW_TABLE,
 * leaves every button unpressed.
 */
import CircleQuestionMark from 'lucide-react/icons/circle-question-mark';
import { memo } from 'react';
import { productLinks } from '../../../../shared/productLinks';
import { platform } from '../../../platform';
import { notifyError } from '../../../state/Notifications';
import type { TabSection } from '../../../state/tabs';
import { IconButton, renderIcon } from '../../../ui';
import { SIDEBAR_SECTIONS } from './sidebarSections';

export interface AppSidebarProps {
  activeSection: TabSection;
  /**
   * Called as well for the section that is already active: no click is filtered here.
   */
  onSectionChange: (section: TabSection) => void;
}

/** The buttons at the left edge. */
export const AppSidebar = memo(function AppSidebar({ activeSection, onSectionChange }: AppSidebarProps) {
  // Without a support link the last button is left out. A link that fails to open ends in an error
  // notice.
  const { support } = productLinks;
  return (
    <nav
      aria-label="Sections"
      className="flex w-11 shrink-0 flex-col items-center gap-1 border-line border-r bg-panel py-2"
    >
      {SIDEBAR_SECTIONS.map(({ section, label, icon, tooltip }) => (
        <IconButton
          key={section}
          icon={renderIcon(icon) ?? icon}
          label={label}
          tooltip={tooltip}
          tooltipPlacement="right"
          isPressed={section === activeSection}
          className="aria-pressed:border-transparent"
          onClick={() => onSectionChange(section)}
        />
      ))}
      {support && (
        <IconButton
          icon={CircleQuestionMark}
          label="Contact Sorvanta support"
          tooltip="Support"
          tooltipPlacement="right"
          className="mt-auto"
          onClick={() => platform.shell.openExternal(support).catch(error => notifyError(error))}
        />
      )}
    </nav>
  );
});
