/*
 * Lists the tables that rows can be copied into, grouped by profile and region and narrowed by a
 * search text. Focus starts in the search field; arrow keys move on into the list, and Enter
 * either chooses the first match or is left to the dialog, which begins the copy. The chosen table
 * belongs to the parent, while the search text is kept here, so a chosen table can be hidden by
 * the search. The keyboard rules depend on that difference.
 */
import Search from 'lucide-react/icons/search';
import { type KeyboardEvent, useMemo, useRef, useState } from 'react';
import { TabsContext } from '../../state/tabs';
import { classNames, HelperText, Input, SectionLabel } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { type CopyTarget, listCopyTargets } from './copyTargets';

interface TargetPickerProps {
  sourcePath: string;
  /**
   * Stays set when the search hides the table.
   */
  chosenPath: string | undefined;
  isDisabled: boolean;
  onChoose: (target: CopyTarget) => void;
}

/** Finds and chooses one of all listed tables. The arrow keys go from the search into the list and along it. */
export function TargetPicker({ sourcePath, chosenPath, isDisabled, onChoose }: TargetPickerProps) {
  const profiles = useStoreSelector(TabsContext, state => state.profiles);
  const [searchText, setSearchText] = useState('');
  const groups = useMemo(() => listCopyTargets(profiles, sourcePath, searchText), [profiles, sourcePath, searchText]);
  const list = useRef<HTMLDivElement>(null);
  const tables = groups.flatMap(group => group.tables);
  // Undefined when nothing is chosen and also when the search hides the chosen table.
  const shownTarget = tables.find(({ tablePath }) => tablePath === chosenPath);
  // One option at a time is in the tab order: the chosen one if it is shown, else the first. Tab
  // thus enters the list once instead of stopping at each table.
  const tabStop = (shownTarget ?? tables[0])?.tablePath;

  // Serves both the search field and the list. In the search field no option has the focus, so
  // place is -1: ArrowDown goes to option 0, and ArrowUp looks up -2 and finds nothing.
  function moveFocus(event: KeyboardEvent): void {
    const options = [...(list.current?.querySelectorAll<HTMLElement>('[role=option]') ?? [])];
    const place = options.indexOf(document.activeElement as HTMLElement);
    const places: Record<string, number> = { ArrowDown: place + 1, ArrowUp: place - 1 };
    // Other keys fall back to -1, which finds no option, just like a step past either end. The
    // event then keeps its default action, so typing in the search field still works.
    const next = options[places[event.key] ?? -1];
    if (!next) return;
    event.preventDefault();
    next.focus();
  }

  /** Enter begins the copy, but never into a table that the search hides: it chooses the first one found instead. */
  function onSearchKeyDown(event: KeyboardEvent): void {
    moveFocus(event);
    // Three cases leave here. Enter that confirms an input method's text is ignored. A fresh Enter
    // with the target in view passes on to the dialog. A repeated Enter does not pass: holding the
    // key that chose a table would otherwise start the copy as well.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing || (shownTarget && !event.repeat)) return;
    event.preventDefault();
    // A blank search chooses nothing, since the first of all tables would not be what the user
    // looked for.
    if (!shownTarget && searchText.trim() && tables[0]) onChoose(tables[0]);
  }

  return (
    <div className="flex min-h-0 flex-col">
      <Input
        aria-label="Search tables"
        placeholder="Search tables by name, region or profile"
        icon={Search}
        value={searchText}
        onChange={setSearchText}
        onKeyDown={onSearchKeyDown}
        inputProps={{ 'data-autofocus': '', spellCheck: false, autoComplete: 'off' }}
        className="p-2"
      />
      <div
        ref={list}
        role="listbox"
        aria-label="Target table"
        tabIndex={-1}
        onKeyDown={moveFocus}
        className="min-h-0 flex-1 overflow-y-auto px-2 pb-2 outline-none"
      >
        {groups.map(({ label, tables }) => (
          // biome-ignore lint/a11y/useSemanticElements: a fieldset is no group of options
          <div key={label} role="group" aria-label={label} className="mt-2 first:mt-0">
            <SectionLabel aria-hidden className="block truncate px-2 py-1 normal-case tracking-normal">
              {label}
            </SectionLabel>
            {tables.map(table => (
              <button
                key={table.tablePath}
                type="button"
                role="option"
                aria-selected={table.tablePath === chosenPath}
                tabIndex={table.tablePath === tabStop ? 0 : -1}
                disabled={isDisabled}
                title={table.tableName}
                onClick={() => onChoose(table)}
                className={classNames(
                  'block h-7 w-full truncate rounded-control px-2 text-left hover:bg-hover disabled:opacity-50',
                  table.tablePath === chosenPath ? 'bg-selected font-medium text-normal' : 'text-soft',
                )}
              >
                {table.tableName}
              </button>
            ))}
          </div>
        ))}
        {groups.length === 0 && (
          <HelperText className="p-2">
            {searchText.trim()
              ? 'No other table matches your search.'
              : 'No other tables are loaded. Load another profile or region first.'}
          </HelperText>
        )}
      </div>
    </div>
  );
}
