/*
 * Draws a filter field with an optional add button before it and a clear button after it. It holds
 * no text of its own: typing goes out through onValueChange and shows once the owner passes it
 * back as value.
 */
import Plus from 'lucide-react/icons/plus';
import Search from 'lucide-react/icons/search';
import X from 'lucide-react/icons/x';
import { memo } from 'react';
import { IconButton, Input } from '../../ui';

export interface ListFilterBarProps {
  /**
   * Undefined counts as empty, and the clear button is there only while this has text.
   */
  value?: string | undefined;
  onValueChange: (text: string) => void;
  /**
   * Called by the clear button and by Escape in the field, even when the field is already empty.
   * The owner has to reset value.
   */
  onDelete: () => void;
  /** What the list holds, in the plural. */
  subject: string;
  /** Gives the bar a button that adds a table. */
  changeSection?: ((section: 'NEW_TABLE') => void) | undefined;
}

/** Filters the list above it. */
export const ListFilterBar = memo(function ListFilterBar(props: ListFilterBarProps) {
  const { value = '', onValueChange, onDelete, subject, changeSection } = props;
  return (
    <div className="flex h-8 shrink-0 items-stretch border-line border-t">
      {changeSection && (
        <IconButton
          id="new-table-button"
          label="Add new table"
          tooltipPlacement="right"
          size="xs"
          className="self-center"
          icon={Plus}
          onClick={() => changeSection('NEW_TABLE')}
        />
      )}
      <Input
        id={`${subject}-search`}
        aria-label={`Filter ${subject}`}
        placeholder={`Filter ${subject}...`}
        icon={Search}
        value={value}
        onChange={onValueChange}
        onKeyDown={event => event.key === 'Escape' && onDelete()}
        inputProps={{ spellCheck: false, autoComplete: 'off' }}
        className="min-w-0 flex-1"
        wrapperClassName="h-full rounded-none bg-transparent shadow-none not-data-focus-within:inset-ring-0"
      />
      {value && <IconButton label={`Clear ${subject} filter`} tooltip={false} size="xs" icon={X} onClick={onDelete} />}
    </div>
  );
});
