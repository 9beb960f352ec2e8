/*
 * Renders the confirmations that a planned save asks for, as one callout for each kind that occurs
 * in the plan. Order and wording come from TYPED_KINDS and TICKED_KINDS, so a kind with an entry
 * in neither table would not be shown. A typed kind gets an input for each confirmation, a ticked
 * kind a single checkbox that covers all of its confirmations. No answer is kept here: values are
 * read from `given` and written back to it, and the caller owns it.
 */
import type { ReactNode } from 'react';
import type { BillingMode, TableSettingsConfirmation } from '../../../../shared/protocol/tableSettings';
import { Callout, Checkbox } from '../../../ui';
import { NamedInput } from '../editors/NamedInput';
import { type ConfirmationKind, TICKED_KINDS, type TickedKind, TYPED_KINDS, type TypedKind } from './confirmationKinds';
import { type Confirmations, nameOfResource, wordFor } from './useConfirmations';

export interface ConfirmationListProps {
  plan: readonly TableSettingsConfirmation[];
  given: Confirmations;
  billingMode: BillingMode;
}

/** Everything that the user has to confirm before a save, deletions first. */
export function ConfirmationList({ plan, given, billingMode }: ConfirmationListProps) {
  const of = (kind: ConfirmationKind) => plan.filter(confirmation => confirmation.kind === kind);
  return (
    <>
      {TYPED_KINDS.map(kind => (
        <TypedConfirmation key={kind.kind} {...kind} confirmations={of(kind.kind)} given={given} />
      ))}
      {TICKED_KINDS.map(kind => (
        <CheckboxConfirmation
          key={kind.kind}
          {...kind}
          confirmations={of(kind.kind)}
          note={kind.noteFor?.(billingMode)}
          given={given}
        />
      ))}
    </>
  );
}

/**
 * What both callouts take besides their table entry; `confirmations` is already filtered down to
 * the one kind.
 */
interface OneKind {
  confirmations: readonly TableSettingsConfirmation[];
  given: Confirmations;
}

function TypedConfirmation({ title, description, labelOf, nameOf, confirmations, given }: TypedKind & OneKind) {
  // A kind that the plan does not contain arrives with an empty list; without this return its red
  // callout would stand there with nothing to type.
  if (confirmations.length === 0) return null;
  return (
    <Callout tone="danger" icon title={title}>
      <p>{description}</p>
      {confirmations.map(confirmation => {
        // The resource name is asked for only when wordFor gives null or undefined. The result
        // serves as placeholder and goes into the accessible name, so both ask for the same word.
        const word = wordFor(confirmation) ?? nameOfResource(confirmation.resource);
        return (
          <NamedInput
            key={confirmation.resource}
            className="mt-2 text-normal"
            label={labelOf(confirmation)}
            aria-label={nameOf(word)}
            placeholder={word}
            value={given.typedFor(confirmation)}
            onChange={text => given.type(confirmation, text)}
          />
        );
      })}
    </Callout>
  );
}

/**
 * `name` falls back to `title`: 'gsi-create' is announced by its title, while 'table-class' brings
 * a longer name of its own. `note` is undefined for kinds without noteFor, and then its line is
 * left out.
 */
function CheckboxConfirmation({
  kind,
  title,
  name = title,
  isChargeable,
  lineOf,
  note,
  confirmations,
  given,
}: TickedKind & OneKind & { note: ReactNode }) {
  if (confirmations.length === 0) return null;
  return (
    <Callout tone={isChargeable ? 'warning' : 'info'}>
      <Checkbox
        aria-label={name}
        label={title}
        isSelected={given.isTicked(kind)}
        onChange={isTicked => given.tick(kind, isTicked)}
        hint={
          <>
            {confirmations.map(confirmation => (
              <span key={lineOf(confirmation)} className="block">
                {lineOf(confirmation)}
              </span>
            ))}
            {note && <span className="mt-1 block">{note}</span>}
          </>
        }
      />
    </Callout>
  );
}
