/*
 * Draws one saved query as a card that reports hovering and choosing to its parent. Loading and
 * highlighting go through the callbacks, while deletion goes straight to the model functions. The
 * card keeps no state of its own.
 */
import Trash2 from 'lucide-react/icons/trash-2';
import { countOf } from '../../../shared/text/countOf';
import { notifyError } from '../../state/Notifications';
import { Badge, DropdownMenu, IconButton } from '../../ui';
import { type AccessPattern, deleteModelQuery } from '../model';

interface AccessPatternItemProps {
  modelName: string;
  pattern: AccessPattern;
  /**
   * Called with undefined to take the highlight away.
   */
  onHighlight: (pattern: AccessPattern | undefined) => void;
  onChoose: (pattern: AccessPattern) => void;
}

/** A saved query. The pointer over it marks in the grid what it finds; a click loads it. */
export function AccessPatternItem({ modelName, pattern, onHighlight, onChoose }: AccessPatternItemProps) {
  const { name, description, operation, filterExpressions } = pattern;
  const filterCount = filterExpressions.length;
  // The usual operation "Query" is not worth a mention. The false or missing entries are filtered
  // out before joining: "By user" and "Scan" give "By user, Scan, Click to load access pattern".
  const hint = [description, operation !== 'Query' && operation, 'Click to load access pattern'];

  // Runs from the menu entry, not from the trash button itself, so deleting takes two steps.
  function remove(): void {
    try {
      // The highlight goes first: once the card is removed from the page, its pointer-leave
      // handler may no longer run, and the grid would go on marking rows for a deleted query.
      onHighlight(undefined);
      deleteModelQuery(modelName, name);
    } catch (failure) {
      // A failed deletion is shown to the user instead of escaping from the event handler.
      notifyError(failure, 'The query was not deleted');
    }
  }

  // The menu stands beside the main button and not inside it, because buttons must not be nested
  // and a click on the trash icon must not load the query. It appears on hover or focus, and stays
  // visible while its menu is expanded.
  return (
    <div
      className="group relative rounded-field border border-line bg-raised hover:border-line-strong"
      onPointerEnter={() => onHighlight(pattern)}
      onPointerLeave={() => onHighlight(undefined)}
    >
      <button
        type="button"
        title={hint.filter(Boolean).join(', ')}
        className="flex w-full flex-col gap-1 rounded-[inherit] py-1.5 pr-8 pl-2.5 text-left focus-visible:outline-2 focus-visible:outline-focus"
        onClick={() => onChoose(pattern)}
      >
        <span className="font-medium wrap-anywhere">{name}</span>
        {(operation || filterCount > 0) && (
          <span className="flex flex-wrap gap-1">
            {operation && (
              <Badge size="sm" color={operation === 'Query' ? 'brand' : 'gray'}>
                {operation}
              </Badge>
            )}
            {filterCount > 0 && <Badge size="sm">{countOf(filterCount, 'filter')}</Badge>}
          </span>
        )}
      </button>
      <span className="absolute top-1 right-1 opacity-0 focus-within:opacity-100 group-hover:opacity-100 has-aria-expanded:opacity-100">
        <DropdownMenu
          aria-label={`Actions for query ${name}`}
          placement="bottom end"
          items={[{ id: 'delete', label: 'Delete this query', icon: Trash2, danger: true, onSelect: remove }]}
        >
          <IconButton icon={Trash2} size="xs" label={`Delete query ${name}`} />
        </DropdownMenu>
      </span>
    </div>
  );
}
