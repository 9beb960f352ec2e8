import { type ComponentType, memo } from 'react';
import type { TableSettingsDraft, TableSettingsSnapshot } from '../../../../shared/protocol/tableSettings';

export type DraftChange = Partial<TableSettingsDraft> | ((draft: TableSettingsDraft) => Partial<TableSettingsDraft>);

/** What every section of the settings is given. */
export interface SettingsSectionProps {
  snapshot: TableSettingsSnapshot;
  draft: TableSettingsDraft;
  isReadOnly: boolean;
  /** Stays the same function as long as the dialog is there. */
  onEdit: (change: DraftChange) => void;
}

/**
 * Makes a section that is drawn again only when something changed that it shows. Of the draft it may use nothing but
 * these members. A table can have twenty indexes, and typing into one field must not draw them all.
 */
export function sectionOf<Props extends SettingsSectionProps>(
  members: readonly (keyof TableSettingsDraft)[],
  Section: ComponentType<Props>,
) {
  return memo(Section, ({ draft, ...shown }, { draft: nextDraft, ...next }) => {
    const others = new Map<string, unknown>(Object.entries(next));
    return (
      members.every(name => draft[name] === nextDraft[name]) &&
      Object.entries(shown).every(([name, value]) => Object.is(value, others.get(name)))
    );
  });
}
