/*
 * Draws one path of an item as a table row, with its type, its value and a menu of actions. The
 * value cell also carries the path as a data attribute, by which the inspector finds the node
 * under a right click.
 */
import ChevronDown from 'lucide-react/icons/chevron-down';
import { memo } from 'react';
import { displayValue } from '../../../../shared/values';
import { Badge, Button, DropdownMenu } from '../../../ui';
import { PathCell } from './PathTable';
import { type ListedPath, type PathActions, pathMenu } from './pathMenu';

/**
 * A longer value is cut here and gets an ellipsis; one of exactly 250 stays whole. The menu still
 * acts on the full value.
 */
const MAX_CHARACTERS = 250;

export const PathRow = memo(function PathRow({ node, actions }: { node: ListedPath; actions: PathActions }) {
  const label = `Actions for ${node.pathText}`;
  const text = displayValue(node.value);
  return (
    <tr>
      <PathCell path={node.pathText} />
      <td className="px-3 py-1 align-baseline">
        <Badge pill={false}>{node.type}</Badge>
      </td>
      <td data-path-value={node.pathText} className="px-3 py-1 align-baseline font-code text-bar wrap-anywhere">
        {text.length > MAX_CHARACTERS ? `${text.slice(0, MAX_CHARACTERS)}…` : text}
      </td>
      <td className="px-3 py-1 align-baseline">
        <DropdownMenu aria-label={label} items={pathMenu(node, actions)} placement="bottom end">
          <Button size="xs" variant="ghost" className="-ml-2.5" iconTrailing={ChevronDown} aria-label={label}>
            Actions
          </Button>
        </DropdownMenu>
      </td>
    </tr>
  );
});
