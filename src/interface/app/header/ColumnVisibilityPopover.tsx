/*
 * Draws a checkbox for each attribute and holds no selection of its own: what is ticked follows
 * from the hidden names passed in, and a click reports the next list through setExcluded.
 */
import { useId } from 'react';
import { Button, Checkbox, SectionLabel } from '../../ui';

export interface ColumnVisibilityPopoverProps {
  attributesList: readonly string[];
  /** The hidden ones. */
  excludedAttributes: readonly string[];
  setExcluded: (names: string[]) => void;
}

export function ColumnVisibilityPopover({
  attributesList,
  excludedAttributes,
  setExcluded,
}: ColumnVisibilityPopoverProps) {
  const titleId = useId();
  // Its size also decides what the single button does: with 1 of 5 names hidden it shows all, with
  // none hidden it hides all 5.
  const hidden = new Set(excludedAttributes);

  // Builds a new list and leaves the prop as it is: with a hidden, hiding b reports a and b, and
  // showing a again reports b alone.
  function show(name: string, isShown: boolean): void {
    setExcluded(isShown ? excludedAttributes.filter(other => other !== name) : [...excludedAttributes, name]);
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset cannot scroll under a fixed heading
    <div role="group" aria-labelledby={titleId} className="flex max-h-[75vh] w-80 flex-col gap-2">
      <div className="flex items-center justify-between gap-4">
        <SectionLabel id={titleId}>Show table columns</SectionLabel>
        <Button variant="link" size="xs" onClick={() => setExcluded(hidden.size > 0 ? [] : [...attributesList])}>
          {hidden.size > 0 ? 'Select all' : 'Deselect all'}
        </Button>
      </div>
      <div className="-mx-3 flex min-h-0 flex-col gap-2 overflow-y-auto px-3 py-1 wrap-anywhere">
        {attributesList.toSorted().map(name => (
          <Checkbox key={name} label={name} isSelected={!hidden.has(name)} onChange={isShown => show(name, isShown)} />
        ))}
      </div>
    </div>
  );
}
