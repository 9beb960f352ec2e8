/*
 * Draws the sections as a listbox of grouped options and reports pointer events by entry number.
 * Each section receives the number of its first entry, and each option adds its own place, so the
 * numbers run on across sections just as in the flat list of the palette. The highlight is held by
 * the caller and comes back in as a property. Options never take the focus: a mouse press on them
 * is cancelled, so that the search field keeps it.
 */
import type { MouseEvent } from 'react';
import { Badge, classNames, Kbd, renderIcon, SectionLabel, ShortenedName } from '../../ui';
import type { PaletteSection } from './listPaletteSections';
import type { PaletteEntry } from './paletteEntries';

/**
 * The search field points at the listbox by this id through aria-controls, so both must use the
 * same constant.
 */
export const RESULTS_ID = 'command-palette-results';

/** The entries are numbered across all sections, from 0. */
export function optionId(index: number): string {
  // The search field and the scrolling to the highlight find an option by this id alone.
  return `command-palette-option-${index}`;
}

/**
 * Handed down unchanged from the list through each section to each option.
 */
interface OptionEvents {
  highlighted: number;
  /** Whether choosing the entry has no effect now. */
  isIdle: (entry: PaletteEntry) => boolean;
  onHighlight: (index: number) => void;
  /**
   * The event goes along because its modifier keys decide whether a table opens in a new tab.
   */
  onChoose: (index: number, event: MouseEvent) => void;
}

export interface PaletteResultsProps extends OptionEvents {
  sections: readonly PaletteSection[];
}

export function PaletteResults({ sections, ...events }: PaletteResultsProps) {
  // Counts sections, not entries, so a section without items would suppress the message.
  const isEmpty = sections.length === 0;
  return (
    <div
      id={RESULTS_ID}
      role="listbox"
      aria-label="Results"
      className="max-h-[min(344px,100vh-190px)] overflow-y-auto overscroll-contain p-1.5"
    >
      {isEmpty && (
        <p role="status" className="px-3 py-6 text-center text-soft">
          Nothing matches. Try another name, or @profile / region: to search tables.
        </p>
      )}
      {sections.map((section, place) => {
        // The number of entries in all earlier sections. With sections of 2, 3 and 4 items, the
        // third begins at 2 + 3 = 5.
        const before = sections.slice(0, place).reduce((sum, { items }) => sum + items.length, 0);
        return <Section key={section.key} section={section} firstIndex={before} {...events} />;
      })}
    </div>
  );
}

function Section({ section, firstIndex, ...events }: OptionEvents & { section: PaletteSection; firstIndex: number }) {
  const { title, key, color, items } = section;
  // An id named in aria-labelledby must not contain spaces, since they separate ids there. The key
  // "profile/my team" ends as "profile-my-team".
  const titleId = `command-palette-section-${key.replace(/[^a-z0-9]+/gi, '-')}`;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a list of options has no fieldset
    <div role="group" aria-labelledby={titleId}>
      <div id={titleId} className="flex h-7 items-center gap-2 px-2.5">
        {color && <span aria-hidden className="size-2 shrink-0 rounded-full" style={{ background: color }} />}
        <SectionLabel className={classNames('flex min-w-0', color && 'normal-case tracking-normal')}>
          <ShortenedName name={title} />
        </SectionLabel>
      </div>
      {items.map((entry, place) => (
        <Option key={keyOf(entry)} entry={entry} index={firstIndex + place} {...events} />
      ))}
    </div>
  );
}

/**
 * Keys follow what the entry does and not its position, so React keeps an option's element when a
 * new query moves it within its section.
 */
function keyOf({ action }: PaletteEntry): string {
  switch (action.type) {
    case 'command':
      return action.command;
    case 'table':
      return action.tablePath;
    case 'link':
      return action.address;
  }
}

function Option({
  entry,
  index,
  highlighted,
  isIdle,
  onHighlight,
  onChoose,
}: OptionEvents & { entry: PaletteEntry; index: number }) {
  const { label, subtext, icon, shortcut, cached, pending } = entry;
  const isHighlighted = index === highlighted;
  // This only changes the look and what assistive technology is told. The click is still reported,
  // and the palette itself refuses it.
  const isDisabled = isIdle(entry);
  return (
    // biome-ignore lint/a11y/useFocusableInteractive lint/a11y/useKeyWithClickEvents: the keyboard stays in the search field
    <div
      id={optionId(index)}
      role="option"
      aria-selected={isHighlighted}
      aria-disabled={isDisabled}
      className={classNames(
        'flex min-h-8 cursor-default select-none items-center gap-2.5 rounded-control px-2.5 py-1',
        isHighlighted && 'bg-selected',
        isDisabled && 'opacity-45',
      )}
      // Not on entering: the list also moves below a pointer that rests.
      onPointerMove={() => !isHighlighted && onHighlight(index)}
      onMouseDown={event => event.preventDefault()}
      onClick={event => onChoose(index, event)}
    >
      {renderIcon(icon, 'size-4 text-faint')}
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <span className="flex min-w-0" title={label}>
            <ShortenedName name={label} />
          </span>
          {cached && (
            <Badge size="sm" title="Listed from the cache">
              cached
            </Badge>
          )}
          {pending && (
            <Badge size="sm" tone="warning" title="The region has not been listed yet; it loads when opened">
              not loaded
            </Badge>
          )}
        </div>
        {subtext && <div className="truncate text-faint text-small">{subtext}</div>}
      </div>
      {shortcut && <Kbd>{shortcut}</Kbd>}
    </div>
  );
}
