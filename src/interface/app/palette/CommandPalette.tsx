/*
 * Shows a search field over a list of commands, tables and links, and runs the entry that is
 * chosen. The query and the known profiles give the sections; their items, laid end to end, give
 * one numbered list that the highlight, the keyboard and the pointer share. The focus stays in the
 * field, which names the highlighted option through aria-activedescendant. Choosing closes the
 * palette first and then hands the action on.
 */
import Search from 'lucide-react/icons/search';
import { type KeyboardEvent, useLayoutEffect, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { getSearchedProfiles, TabsContext } from '../../state/tabs';
import { Input, Kbd } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { useCommandCheck } from '../root/commands/useCommandCheck';
import { listPaletteSections } from './listPaletteSections';
import { PaletteFrame } from './PaletteFrame';
import { PaletteHints } from './PaletteHints';
import { optionId, PaletteResults, RESULTS_ID } from './PaletteResults';
import type { PaletteEntry } from './paletteEntries';
import { useChooseEntry } from './useChooseEntry';

export interface CommandPaletteProps {
  isVisible: boolean;
  close: () => void;
}

/** One field that finds every command and every table. It begins empty each time. */
export function CommandPalette({ isVisible, close }: CommandPaletteProps) {
  // The query and the highlight live in the inner component, so unmounting it is what clears them.
  return isVisible && <Palette close={close} />;
}

/**
 * Not 0, which is the first entry: Enter still takes the first when nothing is highlighted, but no
 * option is marked.
 */
const NONE = -1;

function Palette({ close }: Pick<CommandPaletteProps, 'close'>) {
  const profiles = useStoreSelector(TabsContext, getSearchedProfiles);
  const [query, setQuery] = useState('');
  const [highlighted, setHighlighted] = useState(NONE);
  const { sections, more } = useMemo(() => listPaletteSections(query, profiles), [query, profiles]);
  // The order must match the numbering in PaletteResults, or a click would run another entry than
  // the one shown.
  const entries = useMemo(() => sections.flatMap(({ items }) => items), [sections]);
  const runAction = useChooseEntry();
  const hasUse = useCommandCheck();
  // Only commands can be idle; tables and links can be chosen at all times.
  const isIdle = ({ action }: PaletteEntry) => action.type === 'command' && !hasUse(action.command);

  useLayoutEffect(() => {
    // No option has the id made from NONE, so nothing scrolls then. "nearest" leaves an option
    // alone that is already in view.
    document.getElementById(optionId(highlighted))?.scrollIntoView({ block: 'nearest' });
  }, [highlighted]);

  function choose(index: number, { metaKey, ctrlKey }: Pick<MouseEvent, 'metaKey' | 'ctrlKey'>): void {
    const entry = entries[index];
    // The index may point at nothing: Enter on an empty list asks for entry 0. An idle entry
    // leaves the palette open.
    if (!entry || isIdle(entry)) return;
    // First gone, then done: a command may move the focus, which the palette gives back as it goes.
    flushSync(close);
    // The modifier asks for a new tab, which only a table entry heeds.
    runAction(entry.action, metaKey || ctrlKey);
  }

  function onKeyDown(event: KeyboardEvent): void {
    // During composition, as with Japanese input, Enter and the arrows belong to the input method.
    if (event.nativeEvent.isComposing) return;
    const { key } = event;
    if (key !== 'ArrowDown' && key !== 'ArrowUp' && key !== 'Enter') return;
    // Otherwise the arrows would also move the text cursor in the field.
    event.preventDefault();
    event.stopPropagation();
    if (key === 'Enter') choose(Math.max(highlighted, 0), event);
    else if (entries.length > 0) setHighlighted(neighbourOf(highlighted, key === 'ArrowDown' ? 1 : -1, entries.length));
  }

  return (
    <PaletteFrame onClose={close}>
      <div className="flex items-center border-line border-b pr-3">
        <Input
          aria-label="Search tables and actions"
          placeholder="Search tables and actions… (@profile, region:)"
          icon={Search}
          value={query}
          onChange={text => {
            setQuery(text);
            // The index belongs to the old results and could mark an unrelated entry in the new
            // ones.
            setHighlighted(NONE);
          }}
          onKeyDown={onKeyDown}
          className="min-w-0 flex-1"
          wrapperClassName="h-11 rounded-none shadow-none inset-ring-0 data-focus-within:inset-ring-0"
          inputClassName="pl-9 text-title"
          inputProps={{
            role: 'combobox',
            'aria-expanded': true,
            'aria-autocomplete': 'list',
            'aria-controls': RESULTS_ID,
            'aria-activedescendant': highlighted === NONE ? undefined : optionId(highlighted),
            spellCheck: false,
            autoComplete: 'off',
          }}
        />
        <Kbd>Esc</Kbd>
      </div>
      <PaletteResults
        sections={sections}
        highlighted={highlighted}
        isIdle={isIdle}
        onHighlight={setHighlighted}
        onChoose={choose}
      />
      {more > 0 && (
        <p role="status" className="border-line border-t px-4 py-2 text-bar text-faint">
          {more} more… refine the search or add @profile / region:
        </p>
      )}
      <PaletteHints />
    </PaletteFrame>
  );
}

/** The entry before or after, around the ends; from none to the first or the last. */
function neighbourOf(index: number, step: 1 | -1, count: number): number {
  if (index === NONE) return step === 1 ? 0 : count - 1;
  // Adding count keeps the sum from going negative: from 0 up in a list of 5, (0 - 1 + 5) % 5 = 4.
  return (index + step + count) % count;
}
