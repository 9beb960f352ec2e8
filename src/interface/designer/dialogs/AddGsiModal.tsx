/*
 * Collects a new index in a dialog and hands it to onAdd. The three names live in the form hook,
 * which checks them against the schema and against the names already taken. The projection and its
 * list of attributes are kept in separate state, since the schema does not cover them. Both parts
 * have to be valid before submit builds the index, passes it on and closes the dialog.
 */
import { useState } from 'react';
import type { DialogControl } from '../../state/dialogs';
import { Button, HintText, Input, ModalBase, ModalBody, ModalFooter, NativeSelect } from '../../ui';
import type { DesignerIndex, Projection } from '../model';
import { GSI_FORM_SCHEMA } from './formSchemas';
import { SchemaTextField } from './SchemaTextField';
import { useDesignerForm } from './useDesignerForm';

interface AddGsiModalProps extends DialogControl {
  indexes: readonly DesignerIndex[];
  onAdd: (index: DesignerIndex) => void;
}

const NO_ATTRIBUTES = 'List at least one attribute to project into the index';

export function AddGsiModal({ isVisible, onClose, indexes, onAdd }: AddGsiModalProps) {
  // Runs for a name that the schema accepts. The comparison is exact, so "byStatus" and "bystatus"
  // count as two names.
  const form = useDesignerForm(GSI_FORM_SCHEMA, (field, value) =>
    field === 'indexName' && indexes.some(({ name }) => name === value)
      ? `You already have a GSI called "${value}"`
      : undefined,
  );
  const [projection, setProjection] = useState<Projection>('ALL');
  // Holds the text as typed and is split on each render, so commas and spaces stay put while the
  // user types.
  const [attributes, setAttributes] = useState('');
  const projected = namesIn(attributes);
  // Only INCLUDE needs a list. A text left over from it does no harm under another projection: it
  // is neither checked nor handed on.
  const isListMissing = projection === 'INCLUDE' && projected.length === 0;
  const isValid = form.isValid && !isListMissing;

  function submit(): void {
    // Comes before the check, so that a submit with errors makes them all visible. The name
    // "attributes" is no schema field, but the set of touched names takes any text.
    form.touch(...Object.keys(GSI_FORM_SCHEMA.properties), 'attributes');
    if (!isValid) return;
    const { indexName, partitionKey, sortKey } = form.values;
    // An empty sort key spreads to nothing, so the index has no sort property at all instead of an
    // empty one. The list is left out in the same way unless the projection is INCLUDE.
    onAdd({
      name: indexName,
      hash: partitionKey,
      ...(sortKey && { sort: sortKey }),
      projection,
      ...(projection === 'INCLUDE' && { projectedAttributes: projected }),
      isSelected: false,
    });
    onClose();
  }

  // Shown in place of the hint, and not before the user has left the field or tried to submit.
  const listError = isListMissing && form.touched.has('attributes') ? NO_ATTRIBUTES : undefined;
  return (
    <ModalBase
      isVisible={isVisible}
      onClose={onClose}
      onSubmit={submit}
      modalTitle="Add GSI"
      className="sm:w-140"
      content={() => (
        <ModalBody>
          <SchemaTextField form={form} field="indexName" />
          <SchemaTextField form={form} field="partitionKey" />
          <SchemaTextField form={form} field="sortKey" />
          <div className="flex flex-col gap-1.5">
            <NativeSelect
              label="Projection"
              options={['KEYS_ONLY', 'INCLUDE', 'ALL']}
              value={projection}
              onChange={setProjection}
            />
            <HintText>
              Represents attributes that are copied (projected) from the table into an index. These are in addition to
              the primary key attributes and index key attributes, which are automatically projected.
            </HintText>
          </div>
          {projection === 'INCLUDE' && (
            <Input
              label="Projected Attributes"
              hint={listError ?? 'Comma separated non-key attributes copied into the index'}
              isInvalid={listError !== undefined}
              isRequired
              value={attributes}
              onChange={setAttributes}
              onBlur={() => form.touch('attributes')}
            />
          )}
        </ModalBody>
      )}
      footer={() => (
        <ModalFooter>
          <Button onClick={onClose}>Cancel</Button>
          <Button variant="accent" isDisabled={!isValid} onClick={submit}>
            Add Global Secondary Index
          </Button>
        </ModalFooter>
      )}
    />
  );
}

/** Each name once, in the order in which they were typed. */
function namesIn(text: string): string[] {
  // For "a, b,,a" this gives a, b, an empty text and a again; the set drops the second a and the
  // filter the empty text, which leaves a and b.
  const names = text.split(',').map(name => name.trim());
  return [...new Set(names)].filter(name => name !== '');
}
