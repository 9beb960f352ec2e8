/*
 * Shows the form for a new global secondary index and hands the finished draft to its parent. The
 * typed values are the only source: draft and problem are worked out from them on each render, so
 * they cannot get out of step. The problem blocks the submit button from the start, but its text
 * waits until the form is touched. The form does not clear itself after adding, which is left to
 * the parent.
 */
import { type FormEvent, useEffect, useState } from 'react';
import type { GsiDraft } from '../../../../shared/protocol/tableSettings';
import { type NewIndexContext, validateGsiDraft } from '../../../../shared/tableSettings/validateGsiDraft';
import { Button, ButtonRow, Callout, HelperText, NativeSelect } from '../../../ui';
import { CapacityField } from './CapacityField';
import { definedType, draftOf, EMPTY_GSI_FORM, type GsiFormValues } from './gsiFormValues';
import { KeyFields } from './KeyFields';
import { NamedInput } from './NamedInput';

/**
 * `value` is what the draft gets. `hint` is looked up by it for the help text and is not passed to
 * the select.
 */
const PROJECTION_OPTIONS = [
  { value: 'ALL', label: 'All attributes', hint: 'Largest index, no fetches.' },
  { value: 'KEYS_ONLY', label: 'Keys only', hint: 'Table and index keys only.' },
  { value: 'INCLUDE', label: 'Include', hint: 'Keys plus the attributes listed below.' },
] as const;

/**
 * Each `key` is also the name of the field in the form values, which lets one handler update both.
 */
const CAPACITY_FIELDS = [
  { key: 'readCapacityUnits', label: 'Read capacity units' },
  { key: 'writeCapacityUnits', label: 'Write capacity units' },
] as const;

/**
 * Everything beyond the props named here belongs to the context, which the component collects with
 * a rest pattern and passes to the validation. A new prop has to be taken out there, or it ends up
 * in the context.
 */
export interface GsiDraftFormProps extends NewIndexContext {
  isDisabled: boolean;
  onAdd: (draft: GsiDraft) => void;
  onCancel: () => void;
  /** Tells whether something is filled in that is not added yet. */
  onFill: (isFilled: boolean) => void;
}

/** Describes a new global index. What is wrong with it shows once the user has begun to fill it in. */
export function GsiDraftForm({ isDisabled, onAdd, onCancel, onFill, ...context }: GsiDraftFormProps) {
  const [values, setValues] = useState(EMPTY_GSI_FORM);
  // Goes from false to true and not back: emptying the fields again still counts as filled in.
  const [isTouched, setTouched] = useState(false);
  // The cleanup reports false when the form goes away, so the parent does not go on believing that
  // something is unfinished. `onFill` should keep its identity between renders, or each render
  // reports false and then the value again.
  useEffect(() => {
    onFill(isTouched);
    return () => onFill(false);
  }, [isTouched, onFill]);
  const draft = draftOf(values, context);
  const problem = validateGsiDraft(draft, context);
  // Spreads the values of this render, so two calls in one handler would lose the first change.
  // Pass all changes in one call.
  const set = (changes: Partial<GsiFormValues>) => setValues({ ...values, ...changes });
  // For the fields that count as beginning to fill in the form. Projection, key types and the sort
  // key use `set` instead, so changing only these neither shows a problem nor reports the form as
  // filled.
  const fill = (changes: Partial<GsiFormValues>) => {
    set(changes);
    setTouched(true);
  };

  // Stops the browser from submitting the form itself, which would reload the page. Touching the
  // form here lets a problem show, and the draft is added only without one.
  function submit(event: FormEvent): void {
    event.preventDefault();
    setTouched(true);
    if (!problem && !isDisabled) onAdd(draft);
  }

  // Decides whether the capacity fields show. An on-demand table gets a sentence in the help text
  // instead.
  const isProvisioned = context.billingMode === 'PROVISIONED';
  const hint = PROJECTION_OPTIONS.find(({ value }) => value === values.projection)?.hint;
  const inheritance = isProvisioned ? '' : " On-demand indexes inherit the table's capacity mode.";
  return (
    <form
      aria-label="New global secondary index"
      noValidate
      onSubmit={submit}
      className="grid grid-cols-2 gap-3 rounded-field border border-line-strong bg-panel p-3"
    >
      <NamedInput
        label="Index name"
        aria-label="New index name"
        placeholder="e.g. status-createdAt-index"
        value={values.indexName}
        onChange={indexName => fill({ indexName })}
        isDisabled={isDisabled}
        inputProps={{ autoFocus: true }}
      />
      <NativeSelect
        label="Projection"
        aria-label="New index projection"
        options={PROJECTION_OPTIONS.map(({ value, label }) => ({ value, label: `${label} (${value})` }))}
        value={values.projection}
        onChange={projection => set({ projection })}
        isDisabled={isDisabled}
      />
      <KeyFields
        label="Partition key attribute"
        name="New index partition key"
        placeholder="attribute name"
        attribute={values.partitionName}
        type={draft.partitionKey.type}
        isLocked={definedType(values.partitionName, context) !== undefined}
        isDisabled={isDisabled}
        onName={partitionName => fill({ partitionName })}
        onType={partitionType => set({ partitionType })}
      />
      <KeyFields
        label="Sort key attribute (optional)"
        name="New index sort key"
        placeholder="leave empty for a simple key"
        attribute={values.sortName}
        type={definedType(values.sortName, context) ?? values.sortType}
        isLocked={definedType(values.sortName, context) !== undefined}
        isDisabled={isDisabled}
        isTypeDisabled={!values.sortName.trim()}
        onName={sortName => set({ sortName })}
        onType={sortType => set({ sortType })}
      />
      {values.projection === 'INCLUDE' && (
        <NamedInput
          className="col-span-2"
          label="Projected non-key attributes (comma separated)"
          aria-label="New index projected attributes"
          placeholder="e.g. email, city"
          value={values.projectedText}
          onChange={projectedText => fill({ projectedText })}
          isDisabled={isDisabled}
        />
      )}
      {isProvisioned &&
        CAPACITY_FIELDS.map(({ key, label }) => (
          <CapacityField
            key={key}
            label={label}
            name={`New index ${label.toLowerCase()}`}
            value={values[key]}
            isDisabled={isDisabled}
            onChange={units => fill({ [key]: units })}
          />
        ))}
      <HelperText className="col-span-2">
        {`${hint} Key attributes that already exist on the table keep their current type.${inheritance}`}
      </HelperText>
      {isTouched && problem && (
        <Callout tone="danger" role="alert" className="col-span-2">
          {problem}
        </Callout>
      )}
      <ButtonRow className="col-span-2">
        <Button isDisabled={isDisabled} onClick={onCancel}>
          Cancel
        </Button>
        <Button type="submit" variant="accent" isDisabled={isDisabled || problem !== undefined}>
          Add index
        </Button>
      </ButtonRow>
    </form>
  );
}
