/*
 * Lists the paths of one item with their types and values, and offers actions on them. `listPaths`
 * flattens the item, the search narrows the result, and each drawn row gets the same `actions`
 * object. The menu of a row and the context menu both build their entries with `pathMenu` and go
 * through `run`, which turns the outcome into a message above the table.
 */
import { type MouseEvent, useCallback, useMemo, useState } from 'react';
import { messageOf } from '../../../../shared/text/causes';
import { formatJsonPath } from '../../../../shared/text/documentPath';
import type { Item } from '../../../../shared/values';
import { Callout, ContextMenu, HelperText } from '../../../ui';
import { flattenJsonPaths } from '../flattenJsonPaths';
import { PathRow } from './PathRow';
import { PathSearch } from './PathSearch';
import { PathTable } from './PathTable';
import { type ListedPath, type PathActions, type PathCallbacks, pathMenu } from './pathMenu';
import { useFoundPaths } from './useFoundPaths';

/**
 * Limits the drawn rows while the search still covers all listed paths. The hint below repeats the
 * number in words of its own, so change both.
 */
const MAX_SHOWN = 500;

const columns = [
  { title: 'Attribute path', className: 'w-[36%]' },
  { title: 'Type', className: 'w-20' },
  { title: 'Value' },
  { title: 'Actions', className: 'w-28' },
];

export interface JsonPathInspectorProps extends PathCallbacks {
  item: Item;
  /** The names of attributes that were loaded in part, and are left out for that. */
  leftOut?: readonly string[];
}

/** Every path of an item. Fills the height that its parent gives it. */
export function JsonPathInspector({ item, leftOut = [], onFilter, onAddColumn }: JsonPathInspectorProps) {
  // Keeps the nodes, and with them the memoized rows, the same while only the search or a message
  // changes.
  const { nodes, truncated } = useMemo(() => listPaths(item), [item]);
  const [search, setSearch] = useState('');
  const [success, setSuccess] = useState('');
  const [failure, setFailure] = useState('');
  const [clicked, setClicked] = useState<ListedPath>();
  const found = useFoundPaths(nodes, search);

  // Reports success only after the action has returned. What it throws becomes the failure text
  // instead of breaking the page.
  const run = useCallback((action: () => void, message: string) => {
    try {
      action();
      setSuccess(message);
      setFailure('');
    } catch (error) {
      // An earlier success message stays beside the failure, since what it tells of was still
      // done.
      setFailure(messageOf(error));
    }
  }, []);
  // `PathRow` is memoized, so a new object here on each keystroke would draw all the rows again.
  const actions: PathActions = useMemo(() => ({ run, onFilter, onAddColumn }), [run, onFilter, onAddColumn]);

  // Runs in the capture phase, before handlers further inside, so the path is noted ahead of the
  // context menu's own handling of the click.
  function findClicked({ target }: MouseEvent) {
    // Only value cells carry this attribute. A right click elsewhere in the row gives null, which
    // clears the last path and leaves the context menu without entries.
    const cell = target instanceof Element ? target.closest<HTMLElement>('td[data-path-value]') : null;
    setClicked(cell ? nodes.find(({ pathText }) => pathText === cell.dataset.pathValue) : undefined);
  }

  return (
    <div className="flex min-h-0 flex-1 flex-col gap-3" onContextMenuCapture={findClicked}>
      <p>
        Right-click a value or open Actions to build a filter or add a saved column. Filters are staged in Simple mode;
        run the query to fetch matching items.
      </p>
      <PathSearch
        aria-label="Find JSON path"
        placeholder="Find a nested attribute…"
        value={search}
        onChange={setSearch}
      />
      {success && (
        <Callout tone="success" role="status">
          {success}
        </Callout>
      )}
      {failure && (
        <Callout tone="danger" role="alert">
          {failure}
        </Callout>
      )}
      {leftOut.length > 0 && (
        <HelperText>{`Not listed, since only a part was asked for: ${leftOut.join(', ')}.`}</HelperText>
      )}
      {truncated && <Callout tone="warning">Showing the first 5,000 paths in this item.</Callout>}
      {found.length > 0 && (
        <ContextMenu aria-label={`Actions for ${clicked?.pathText}`} items={clicked ? pathMenu(clicked, actions) : []}>
          <PathTable aria-label="JSON paths" columns={columns}>
            {found.slice(0, MAX_SHOWN).map(node => (
              <PathRow key={node.pathText} node={node} actions={actions} />
            ))}
          </PathTable>
        </ContextMenu>
      )}
      {found.length === 0 && <HelperText>No matching paths.</HelperText>}
      {found.length > MAX_SHOWN && (
        <HelperText>
          {`Showing 500 of ${found.length.toLocaleString('en-US')} paths. Search to find a specific attribute.`}
        </HelperText>
      )}
    </div>
  );
}

function listPaths(item: Item) {
  const { nodes, truncated } = flattenJsonPaths(item);
  return { nodes: nodes.map(node => ({ ...node, pathText: formatJsonPath(node.path) })), truncated };
}
