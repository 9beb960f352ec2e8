/*
 * Edits the tags of a table as rows of key and value, and works out after each edit what would
 * have to change on the table. TagRows holds the rows in its state, while TagsEditor around it
 * only decides when that state starts afresh. Edits from the rows and the "Add tag" button pass
 * through `change`, which stores the new rows and reports the complete set of changes, so the
 * caller can replace what it was given before.
 */
import Plus from 'lucide-react/icons/plus';
import { useState } from 'react';
import type { Tag, TagChanges } from '../../../../shared/protocol/tableSettings';
import { MAX_TAG_KEY_LENGTH, MAX_TAG_VALUE_LENGTH, MAX_TAGS } from '../../../../shared/tableSettings/limits';
import { Button, classNames, firstClick, HelperText, HintText, Input } from '../../../ui';
import { newTagRow, type TagRow, tagChangesFromRows, tagRowProblem } from './tagRows';

export interface TagsEditorProps {
  /** As the table has them. */
  tags: readonly Tag[];
  isDisabled: boolean;
  onChange: (changes: TagChanges) => void;
}

/** Edits tags row by row. Its rows begin anew when the table has other tags. */
export function TagsEditor(props: TagsEditorProps) {
  // The key is the content of the tags, not the identity of the array. A new array with equal tags
  // in the same order keeps the rows that the user is typing in, while another value, key or order
  // mounts TagRows again and drops them.
  return <TagRows key={JSON.stringify(props.tags)} {...props} />;
}

function TagRows({ tags, isDisabled, onChange }: TagsEditorProps) {
  // The function runs on mounting only, so later props do not touch the rows; the key set by
  // TagsEditor is what brings in other tags.
  const [rows, setRows] = useState(() => tags.map(newTagRow));
  // Tags that no row accounts for, neither by the key it began with nor by its present one.
  // Renaming "env" to "stage" does not list "env" here, because its row still remembers it, though
  // tagChangesFromRows does put "env" in `remove`. Adding a new row with the key of a removed tag
  // takes it off this list.
  const removed = tags
    .map(({ key }) => key)
    .filter(key => !rows.some(row => row.originalKey === key || row.key === key));

  // Both calls get the same array, so the rows on screen and the reported changes agree. With a
  // tag a=1, editing the value to 2 reports a=2 in `set`; typing 1 again reports nothing to set or
  // remove.
  function change(changed: TagRow[]): void {
    setRows(changed);
    onChange(tagChangesFromRows(tags, changed));
  }

  return (
    <div className="flex flex-col gap-2">
      {rows.length + removed.length === 0 ? (
        <HelperText>This table has no tags yet.</HelperText>
      ) : (
        <table className="w-full table-fixed border-separate border-spacing-y-1">
          <thead>
            <tr className="text-left text-bar text-faint">
              <th className="w-2/5 font-medium">Key</th>
              <th className="font-medium">Value</th>
              <th className="w-20">
                <span className="sr-only">Action</span>
              </th>
            </tr>
          </thead>
          <tbody>
            {rows.map((row, index) => (
              <TagRowFields
                key={row.id}
                row={row}
                position={index + 1}
                current={tags.find(({ key }) => key === row.originalKey)}
                problem={tagRowProblem(row, rows)}
                isDisabled={isDisabled}
                onChange={changes => change(rows.map(other => (other === row ? { ...row, ...changes } : other)))}
                onRemove={() => change(rows.filter(other => other !== row))}
              />
            ))}
          </tbody>
        </table>
      )}
      {removed.length > 0 && <HelperText>Will be removed on save: {removed.join(', ')}.</HelperText>}
      <Button
        size="xs"
        iconLeading={Plus}
        className="self-start"
        isDisabled={isDisabled || rows.length >= MAX_TAGS}
        onClick={() => change([...rows, newTagRow()])}
      >
        Add tag
      </Button>
    </div>
  );
}

interface TagRowFieldsProps {
  row: TagRow;
  /**
   * Counts from 1. It names the fields for screen readers, and the Remove button while the key is
   * blank.
   */
  position: number;
  /**
   * The tag that the row began as, found by originalKey, so it stays the same while the key is
   * edited. Undefined for an added row.
   */
  current: Tag | undefined;
  problem: string | undefined;
  isDisabled: boolean;
  /**
   * Takes only the fields that changed; TagRows merges them into a copy of the row, which keeps
   * its id and originalKey.
   */
  onChange: (changes: Partial<TagRow>) => void;
  onRemove: () => void;
}

/**
 * Both inputs accept one character more than the limit, so that a text that is too long stays
 * visibly too long and is not cut down to one that fits.
 */
function TagRowFields({ row, position, current, problem, isDisabled, onChange, onRemove }: TagRowFieldsProps) {
  // Undefined for an added row, which therefore gets only the tint for new rows. A row that began
  // as env=dev and now says env=prod gets the tint for changed ones.
  const isChanged = current && (current.key !== row.key || current.value !== row.value);
  const tint = classNames('py-1 align-top', !current && 'bg-info-tint', isChanged && 'bg-row-changed');
  return (
    <>
      <tr>
        <td className={classNames('rounded-l-control pr-2 pl-1', tint)}>
          <Input
            aria-label={`Tag ${position} key`}
            placeholder="key"
            value={row.key}
            onChange={key => onChange({ key })}
            isInvalid={problem !== undefined}
            isDisabled={isDisabled}
            inputProps={{
              // Only "Add tag" brings rows without one.
              autoFocus: row.originalKey === undefined,
              maxLength: MAX_TAG_KEY_LENGTH + 1,
              autoComplete: 'off',
              spellCheck: false,
            }}
          />
        </td>
        <td className={classNames('pr-2', tint)}>
          <Input
            aria-label={`Tag ${position} value`}
            placeholder="value (optional)"
            value={row.value}
            onChange={value => onChange({ value })}
            isDisabled={isDisabled}
            inputProps={{ maxLength: MAX_TAG_VALUE_LENGTH + 1, autoComplete: 'off', spellCheck: false }}
          />
        </td>
        <td className={classNames('rounded-r-control pr-1 text-right', tint)}>
          <Button
            aria-label={row.key ? `Remove tag ${row.key}` : `Remove tag ${position}`}
            isDisabled={isDisabled}
            onClick={firstClick(onRemove)}
          >
            Remove
          </Button>
        </td>
      </tr>
      {problem && (
        <tr>
          <td colSpan={3} className="pl-1">
            <HintText role="alert" isInvalid>
              {problem}
            </HintText>
          </td>
        </tr>
      )}
    </>
  );
}
