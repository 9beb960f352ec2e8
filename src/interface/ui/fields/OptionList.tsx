import Check from 'lucide-react/icons/check';
import { ListBox, ListBoxItem } from 'react-aria-components/ListBox';
import { Popover } from 'react-aria-components/Popover';
import { ListLayout, Virtualizer } from 'react-aria-components/Virtualizer';
import { classNames } from '../classNames';
import { floatingLook, menuEntryLook } from '../overlays/overlayLook';

/** One entry of a list of choices. */
export interface ChoiceOption {
  value: string;
  label: string;
  isDisabled?: boolean | undefined;
}

export interface OptionListProps {
  options: readonly ChoiceOption[];
  /** Draws only the rows in sight. */
  isLong: boolean;
  className?: string | undefined;
}

/** From this many options on a list is long. */
export const LONG_LIST = 200;

const rowLayout = { rowHeight: 28, padding: 4 };

/** The list that a choice field opens under itself. */
export function OptionList({ options, isLong, className }: OptionListProps) {
  const list = (
    <ListBox items={options} className={classNames('min-h-0 overflow-y-auto outline-none', !isLong && 'p-1')}>
      {renderOption}
    </ListBox>
  );
  return (
    <Popover
      offset={4}
      shouldSkipAnimation
      className={classNames(
        floatingLook,
        'flex max-h-56! min-w-[max(var(--trigger-width),144px)] max-w-80 flex-col overflow-hidden',
        className,
        // Rows out of sight cannot widen the list.
        isLong && 'w-80',
      )}
    >
      {isLong ? (
        <Virtualizer layout={ListLayout} layoutOptions={rowLayout}>
          {list}
        </Virtualizer>
      ) : (
        list
      )}
    </Popover>
  );
}

function renderOption({ value, label, isDisabled = false }: ChoiceOption) {
  return (
    <ListBoxItem
      id={value}
      textValue={label}
      isDisabled={isDisabled}
      className={classNames(menuEntryLook, 'data-selected:bg-selected')}
    >
      {({ isSelected }) => (
        <>
          <span title={label} className="min-w-0 flex-1 truncate">
            {label}
          </span>
          {isSelected && <Check aria-hidden className="size-4 shrink-0 text-accent-soft" />}
        </>
      )}
    </ListBoxItem>
  );
}
