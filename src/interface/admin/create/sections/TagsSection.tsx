/*
 * Edits the tags of the new table as rows of name and value, with buttons to add and remove them.
 * Rows are tracked by id and not by name, since new tags start with empty names and two may be
 * equal while the user types.
 */
import Trash from 'lucide-react/icons/trash-2';
import { MAX_TAGS } from '../../../../shared/tableSettings/limits';
import { Button, IconButton, Input, SectionCard } from '../../../ui';
import { addTag, type NewTag } from '../table/NewTable';
import { PLAIN_TEXT } from './plainText';
import type { SectionProps } from './SectionProps';

export function TagsSection({ table: { tags }, onChange }: SectionProps) {
  // Replaces the one matching tag and keeps the order and the other tags' objects as they are.
  const changeTag = (id: string, changes: Partial<NewTag>) =>
    onChange(before => ({
      ...before,
      tags: before.tags.map(tag => (tag.id === id ? { ...tag, ...changes } : tag)),
    }));
  const remove = (id: string) => onChange(before => ({ ...before, tags: before.tags.filter(tag => tag.id !== id) }));
  // The labels count rows from 1 and so shift after a removal, while the id as key keeps each
  // remaining row's inputs with their tag.
  return (
    <SectionCard kicker="Cost allocation" title="Tags" aside={`${tags.length} of ${MAX_TAGS}`}>
      <div className="flex flex-col gap-3">
        {tags.map(({ id, Key, Value }, index) => (
          <div key={id} className="flex items-center gap-2">
            <Input
              className="flex-1"
              aria-label={`Tag ${index + 1} name`}
              placeholder="Tag Name"
              value={Key}
              onChange={text => changeTag(id, { Key: text })}
              inputProps={PLAIN_TEXT}
            />
            <Input
              className="flex-1"
              aria-label={`Tag ${index + 1} value`}
              placeholder="Tag Value"
              value={Value}
              onChange={text => changeTag(id, { Value: text })}
              inputProps={PLAIN_TEXT}
            />
            <IconButton icon={Trash} label={`Remove tag ${index + 1}`} onClick={() => remove(id)} />
          </div>
        ))}
        <Button fullWidth onClick={() => onChange(addTag)}>
          + Add Tag
        </Button>
      </div>
    </SectionCard>
  );
}
