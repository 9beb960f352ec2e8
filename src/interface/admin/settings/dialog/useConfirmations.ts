import { useState } from 'react';
import type { TableSettingsConfirmation } from '../../../../shared/protocol/tableSettings';
import { POLICY_DELETE_WORD } from '../../../../shared/tableSettings/limits';
import type { ConfirmedChanges } from './useTableSettings';

type Kind = TableSettingsConfirmation['kind'];

interface Given {
  /** The confirmations that were asked for when these were given. */
  asked: string;
  ticked: readonly Kind[];
  /** What the user typed, by the resource that it is about. */
  typed: Readonly<Record<string, string>>;
}

/** Whatever follows the kind of thing in a resource: its name. */
export function nameOfResource(resource: string): string {
  return resource.replace(/^(?:GSI|replica) /, '');
}

/** The word that confirms a deletion; nothing where a tick is enough. */
export function wordFor({ kind, resource }: TableSettingsConfirmation): string | undefined {
  if (kind === 'policy-delete') return POLICY_DELETE_WORD;
  return kind === 'gsi-delete' || kind === 'replica-delete' ? nameOfResource(resource) : undefined;
}

const typedKey = ({ kind, resource }: TableSettingsConfirmation) => `${kind} ${resource}`;

/** What the user has confirmed of a plan. A tick is good for exactly the changes that it was given for. */
export function useConfirmations(confirmations: readonly TableSettingsConfirmation[]) {
  const asked = JSON.stringify(confirmations);
  const [latest, setGiven] = useState<Given>({ asked, ticked: [], typed: {} });
  let given = latest;
  if (given.asked !== asked) {
    const keys = confirmations.map(typedKey);
    const typed = Object.fromEntries(Object.entries(given.typed).filter(([key]) => keys.includes(key)));
    given = { asked, ticked: [], typed };
    setGiven(given);
  }

  const typedFor = (confirmation: TableSettingsConfirmation) => given.typed[typedKey(confirmation)] ?? '';
  const isGiven = (confirmation: TableSettingsConfirmation) => {
    const word = wordFor(confirmation);
    return word === undefined ? given.ticked.includes(confirmation.kind) : typedFor(confirmation).trim() === word;
  };
  const confirmedNames = (kind: Kind) =>
    confirmations
      .filter(confirmation => confirmation.kind === kind && isGiven(confirmation))
      .map(({ resource }) => nameOfResource(resource));
  const policyDeletion = confirmations.find(({ kind }) => kind === 'policy-delete');

  return {
    missing: confirmations.filter(confirmation => !isGiven(confirmation)).length,
    typedFor,
    type: (confirmation: TableSettingsConfirmation, text: string) =>
      setGiven({ ...given, typed: { ...given.typed, [typedKey(confirmation)]: text } }),
    isTicked: (kind: Kind) => given.ticked.includes(kind),
    tick: (kind: Kind, isTicked: boolean) => {
      const others = given.ticked.filter(ticked => ticked !== kind);
      setGiven({ ...given, ticked: isTicked ? [...others, kind] : others });
    },
    /** As the backend wants them. */
    confirmed: (): ConfirmedChanges => ({
      confirmedTableClassChange: given.ticked.includes('table-class'),
      confirmedPaidPrewarming: given.ticked.includes('paid-prewarming'),
      confirmedBillingModeChange: given.ticked.includes('billing-mode'),
      confirmedIndexCreation: given.ticked.includes('gsi-create'),
      confirmedIndexDeletions: confirmedNames('gsi-delete'),
      confirmedReplicaCreation: given.ticked.includes('replica-create'),
      confirmedReplicaDeletions: confirmedNames('replica-delete'),
      ...(policyDeletion && { confirmedPolicyDeletion: typedFor(policyDeletion).trim() }),
    }),
  };
}

export type Confirmations = ReturnType<typeof useConfirmations>;
