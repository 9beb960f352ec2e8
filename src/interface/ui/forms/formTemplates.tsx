/*
 * Lays out what the form library has already rendered: fields, their errors, groups, lists and
 * maps. The library hands over finished children, flags and callbacks, and the templates arrange
 * them without touching the form's data themselves. Adding, removing and renaming go back through
 * those callbacks, after which the form is drawn anew. The sole state kept here is the draft of a
 * map member's name.
 */
import {
  ADDITIONAL_PROPERTY_FLAG,
  type ArrayFieldItemTemplateProps,
  type ArrayFieldTemplateProps,
  type DescriptionFieldProps,
  type ErrorListProps,
  type FieldTemplateProps,
  type MultiSchemaFieldTemplateProps,
  type ObjectFieldTemplateProps,
  type TemplatesType,
} from '@rjsf/utils';
import Plus from 'lucide-react/icons/plus';
import Trash2 from 'lucide-react/icons/trash-2';
import { useState } from 'react';
import { Button } from '../actions/Button';
import { IconButton } from '../actions/IconButton';
import { classNames } from '../classNames';
import { RequiredMark } from '../fields/fieldTexts';
import { Input } from '../fields/Input';
import { Callout } from '../status/Callout';
import { Heading, HelperText, SectionLabel } from '../text/textPieces';
import { isBlank } from './isBlank';

/**
 * A hidden field still renders its children, so that they remain part of the form. Check boxes get
 * no label here because their widget draws one beside the box; blank titles get none either.
 */
function FieldTemplate(props: FieldTemplateProps) {
  const { id, classNames: rendererClasses, label, children, description, help, schema, hidden, required } = props;
  if (hidden) return <div hidden>{children}</div>;
  // The errors of a field share one line: "Too short" and "Taken" become "Too short, Taken".
  const { rawErrors = [], displayLabel } = props;
  // An object and an array show their own description.
  const isGroup = schema.type === 'object' || schema.type === 'array';
  // A member of a map shows its editable name in place of the label. The key there is the label,
  // so a completed rename mounts a new name field that starts from the new name.
  return (
    <div className={classNames('flex min-w-0 flex-col gap-1', rendererClasses)}>
      {ADDITIONAL_PROPERTY_FLAG in schema ? (
        <MemberName key={label} {...props} />
      ) : (
        displayLabel &&
        schema.type !== 'boolean' &&
        !isBlank(label) && (
          <SectionLabel as="label" htmlFor={id} className="self-start">
            {label}
            {required && <RequiredMark />}
          </SectionLabel>
        )
      )}
      {children}
      {!isGroup && description}
      {rawErrors.length > 0 && <HelperText className="text-bad">{rawErrors.join(', ')}</HelperText>}
      {help}
    </div>
  );
}

/** Names a member of a map, whose members the user adds, renames and removes. */
function MemberName({ id, label, disabled, readonly, onKeyRenameBlur, onRemoveProperty }: FieldTemplateProps) {
  // Holds the name while it is typed. The form learns of it on blur; renaming at each letter would
  // change the key and replace the field under the cursor.
  const [name, setName] = useState(label);
  const isDisabled = disabled || readonly;
  return (
    <div className="flex gap-1">
      <Input
        id={`${id}-key`}
        aria-label="Name"
        className="flex-1"
        value={name}
        onChange={setName}
        onBlur={onKeyRenameBlur}
        isDisabled={isDisabled}
      />
      <IconButton icon={Trash2} label={`Remove ${label}`} isDisabled={isDisabled} onClick={onRemoveProperty} />
    </div>
  );
}

/**
 * A heading appears unless the title is blank, and the properties follow in the order in which the
 * form passes them.
 */
function ObjectFieldTemplate({
  title,
  description,
  properties,
  schema,
  onAddProperty,
  ...props
}: ObjectFieldTemplateProps) {
  // Members can be added only where the schema describes them: a missing `additionalProperties`
  // counts like `false`, while an empty schema `{}` allows them.
  const isFixed = !schema.additionalProperties;
  // An object that can never have content leaves out its heading and description too. An empty map
  // must go on, or its Add button would be missing.
  if (properties.length === 0 && isFixed) return null;
  return (
    <div className="flex flex-col gap-3">
      {!isBlank(title) && <Heading>{title}</Heading>}
      {description && <HelperText>{description}</HelperText>}
      {properties.map(property => property.content)}
      {!isFixed && <AddButton onClick={onAddProperty} isDisabled={props.disabled || props.readonly} />}
    </div>
  );
}

/**
 * The items arrive already wrapped by ArrayFieldItemTemplate. `canAdd` decides whether there is a
 * button at all, whereas a disabled or read-only list keeps it, greyed out.
 */
function ArrayFieldTemplate({ title, schema, items, canAdd, onAddClick, disabled, readonly }: ArrayFieldTemplateProps) {
  return (
    <div className="flex flex-col gap-2">
      {!isBlank(title) && <Heading>{title}</Heading>}
      {schema.description && <HelperText>{schema.description}</HelperText>}
      {items}
      {canAdd && <AddButton onClick={onAddClick} isDisabled={disabled || readonly} />}
    </div>
  );
}

/**
 * Of the actions that the form offers for an entry, removal is the one drawn here.
 */
function ArrayFieldItemTemplate({ children, buttonsProps, disabled, readonly }: ArrayFieldItemTemplateProps) {
  return (
    <div className="flex items-start gap-2 rounded-field border border-line bg-panel p-3">
      <div className="min-w-0 flex-1">{children}</div>
      {buttonsProps.hasRemove && (
        <IconButton
          icon={Trash2}
          label="Remove entry"
          size="sm"
          isDisabled={disabled || readonly}
          onClick={buttonsProps.onRemoveItem}
        />
      )}
    </div>
  );
}

/** A choice between alternatives, with the fields of the chosen one under it. */
function MultiSchemaFieldTemplate({ selector, optionSchemaField }: MultiSchemaFieldTemplateProps) {
  return (
    <div className="flex flex-col gap-3">
      {selector}
      {optionSchemaField}
    </div>
  );
}

/**
 * Calls the handler without arguments, so nothing that the button passes on can reach the form's
 * callback.
 */
function AddButton({ onClick, isDisabled }: { onClick: () => void; isDisabled: boolean | undefined }) {
  return (
    <Button
      variant="secondary"
      size="sm"
      iconLeading={Plus}
      className="self-start"
      isDisabled={isDisabled}
      onClick={() => onClick()}
    >
      Add
    </Button>
  );
}

/**
 * Uses `stack` rather than `message`, since it names the field as well: "Name: Required" makes
 * sense away from its field, "Required" alone doesn't.
 */
function ErrorListTemplate({ errors }: ErrorListProps) {
  if (errors.length === 0) return null;
  return (
    <Callout tone="danger" className="mb-3">
      {errors.map(error => error.stack).join(', ')}
    </Callout>
  );
}

/**
 * Serves the description that FieldTemplate receives as a finished element. Groups write theirs
 * directly.
 */
function DescriptionFieldTemplate({ description }: DescriptionFieldProps) {
  return description ? <HelperText>{description}</HelperText> : null;
}

/** The layout of a form that is drawn from a JSON schema. */
export const formTemplates = {
  FieldTemplate,
  ObjectFieldTemplate,
  ArrayFieldTemplate,
  ArrayFieldItemTemplate,
  MultiSchemaFieldTemplate,
  ErrorListTemplate,
  DescriptionFieldTemplate,
} satisfies Partial<TemplatesType>;
