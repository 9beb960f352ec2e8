/*
 * Puts a button with a popover into the toolbar, where each attribute has a check box that
 * excludes it. The excluded names are part of the model, so a change is an edit in the store and
 * comes back through the model prop. A badge shows how many names are excluded.
 */
import EyeOff from 'lucide-react/icons/eye-off';
import { Checkbox, Heading, HelperText, Popover } from '../../ui';
import { attributeNamesOf, type DesignerModel, type ModelStore, selectedIndexOf, setExcludedColumns } from '../model';
import { ToolButton } from './ToolButton';

interface ExcludedAttributesMenuProps {
  store: ModelStore;
  model: DesignerModel;
}

/** Chooses which attributes the table view leaves out. */
export function ExcludedAttributesMenu({ store, model }: ExcludedAttributesMenuProps) {
  // The badge counts this whole list, while the popover lists only names found in the items that
  // are not keys of the selected index.
  const { excludedColumns } = model;
  return (
    <span className="relative flex">
      <Popover aria-label="Excluded attributes" content={() => <AttributeList store={store} model={model} />}>
        <ToolButton id="attributesExclude" icon={EyeOff} label="Exclude/Include attributes from the view" />
      </Popover>
      {excludedColumns.length > 0 && (
        <span
          aria-hidden
          className="pointer-events-none absolute -top-1 -right-1 rounded-full bg-accent px-1 font-semibold text-[10px] text-accent-text leading-3.5"
        >
          {excludedColumns.length}
        </span>
      )}
    </span>
  );
}

function AttributeList({ store, model }: ExcludedAttributesMenuProps) {
  const { excludedColumns, data } = model;
  const { hash, sort } = selectedIndexOf(model);
  // The keys of the selected index are not offered. Those of other indexes are: with id selected
  // as the key, the key day of another index can still be excluded.
  const names = attributeNamesOf(data).filter(name => name !== hash && name !== sort);

  function toggle(name: string): void {
    // Decides by the model that the store hands in rather than by the one drawn, and builds a new
    // list instead of changing the old one.
    store.edit(model =>
      setExcludedColumns(
        model,
        model.excludedColumns.includes(name)
          ? model.excludedColumns.filter(other => other !== name)
          : [...model.excludedColumns, name],
      ),
    );
  }

  return (
    <div className="flex min-w-48 flex-col gap-2">
      <Heading className="mb-1">Excluded Attributes</Heading>
      {names.length === 0 && <HelperText>No attributes to hide.</HelperText>}
      {names.map(name => (
        <Checkbox key={name} label={name} isSelected={excludedColumns.includes(name)} onChange={() => toggle(name)} />
      ))}
    </div>
  );
}
