/*
 * Draws the contents of the column headings and turns clicks on them into edits of the model. Each
 * edit hands the store a function that takes the model and returns the changed one. Adding an
 * attribute takes two steps: the plus button sets a flag in the designer's context, and the
 * heading with the name field clears it when the user finishes or cancels.
 */
import Minus from 'lucide-react/icons/minus';
import Plus from 'lucide-react/icons/plus';
import { useState } from 'react';
import { notifyError } from '../../state/Notifications';
import { useDesigner } from '../DesignerContext';
import {
  addAttribute,
  addPartition,
  internalNameText,
  isInternalName,
  removeAttributeFromAllItems,
  selectIndex,
} from '../model';
import { AttributeNameField } from './AttributeNameField';
import { GridButton } from './GridButton';

/**
 * For another index the button stays as a disabled label without its plus, and the title gives the
 * reason.
 */
export function PartitionKeyHeader({ name, isOfTable }: { name: string; isOfTable: boolean }) {
  const { store } = useDesigner();
  return (
    <button
      type="button"
      aria-label={`Add partition to ${name}`}
      title={isOfTable ? `Add partition to ${name}` : 'Only the table itself has partitions to add'}
      disabled={!isOfTable}
      className="designer-heading-button"
      onClick={() => store.edit(addPartition)}
    >
      <span className="truncate">{name}</span>
      {isOfTable && <Plus aria-hidden className="size-3 shrink-0" />}
    </button>
  );
}

/**
 * The table's context menu reads data-index-name to tell which index was clicked, so the attribute
 * has to stay on this button.
 */
export function IndexHeaderButton({ name }: { name: string }) {
  const { store } = useDesigner();
  return (
    <button
      type="button"
      aria-label={`Select index ${name}`}
      title={`Select index ${name}`}
      data-index-name={name}
      className="designer-heading-button"
      onClick={() => store.edit(model => selectIndex(model, name))}
    >
      <span className="truncate">{name}</span>
    </button>
  );
}

interface AttributeHeaderProps {
  name: string;
  isRemovable: boolean;
  /** The last column has the button that adds another one. */
  canAddAttribute?: boolean;
}

export function AttributeHeader({ name, isRemovable, canAddAttribute = false }: AttributeHeaderProps) {
  const { store, setAddingAttribute } = useDesigner();
  return (
    <>
      <span className="min-w-0 flex-1 truncate" title={name}>
        {name}
      </span>
      {isRemovable && (
        <GridButton
          icon={Minus}
          label={`Remove attribute "${name}" from all items`}
          onClick={() => store.edit(model => removeAttributeFromAllItems(model, name))}
        />
      )}
      {canAddAttribute && (
        <GridButton icon={Plus} label="Add attribute to all items" onClick={() => setAddingAttribute(true)} />
      )}
    </>
  );
}

/** Stands in the heading of a new column until the attribute has its name. */
export function NewAttributeHeader() {
  const { store, setAddingAttribute } = useDesigner();
  // The name lives here while it is typed; the model changes only on finishing.
  const [name, setName] = useState('');

  function finish(): void {
    // Rows keep fields of their own, such as __id, beside the attributes, so internal names are
    // refused with a message.
    if (isInternalName(name.trim())) notifyError(internalNameText(name.trim()));
    else store.edit(model => addAttribute(model, name, 'string'));
    // The field closes after a refused name too, and the user starts again from the plus button.
    setAddingAttribute(false);
  }

  return (
    <AttributeNameField value={name} onChange={setName} onFinish={finish} onCancel={() => setAddingAttribute(false)} />
  );
}
