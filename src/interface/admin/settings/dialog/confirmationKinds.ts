/*
 * Holds the wording of the confirmations in two tables, one for kinds confirmed by typing and one
 * for kinds confirmed by a tick. ConfirmationList goes through them in order, picks the
 * confirmations of each kind from the plan and passes them to the entry's functions to get labels
 * and lines. The tables neither keep answers nor check them. A kind should stand in one table
 * only, or it would be asked for twice.
 */
import type { BillingMode, TableSettingsConfirmation } from '../../../../shared/protocol/tableSettings';
import { POLICY_DELETE_WORD } from '../../../../shared/tableSettings/limits';

/**
 * Derived from the protocol type, so a misspelt kind in the tables below does not compile.
 */
export type ConfirmationKind = TableSettingsConfirmation['kind'];

/** Confirmed by typing a word for each. */
export interface TypedKind {
  kind: ConfirmationKind;
  title: string;
  description: string;
  /**
   * Visible label of the input for one confirmation.
   */
  labelOf: (confirmation: TableSettingsConfirmation) => string;
  /**
   * Accessible name of the same input. It receives the word to type, which the visible label need
   * not contain.
   */
  nameOf: (word: string) => string;
}

/**
 * The array order is the order on screen, and all of these come before the ticked kinds.
 */
export const TYPED_KINDS: readonly TypedKind[] = [
  {
    kind: 'gsi-delete',
    title: 'Confirm index deletion',
    description:
      'Deleting a global secondary index cannot be undone; queries that use it will fail. Type each index name to confirm.',
    // DynamoDB counts them every few hours only.
    labelOf: ({ resource, previousValue }) => `${resource} (${previousValue} at the last count)`,
    // For an index named "by-date" this reads "Type by-date to confirm deletion".
    nameOf: word => `Type ${word} to confirm deletion`,
  },
  {
    kind: 'replica-delete',
    title: 'Confirm replica deletion',
    description:
      'Deleting a replica removes the table copy in that Region; applications reading there will fail. Type each Region name to confirm.',
    labelOf: ({ resource, previousValue }) => `${resource} (${previousValue})`,
    nameOf: word => `Type ${word} to confirm replica deletion`,
  },
  {
    kind: 'policy-delete',
    title: 'Confirm policy deletion',
    description: `Removing the resource-based policy immediately revokes any access that only it granted. Type ${POLICY_DELETE_WORD} to confirm.`,
    // Names the resource that has the policy, although the description asks for a fixed word and
    // not for that name, unlike the two kinds above.
    labelOf: ({ resource }) => `${resource} resource policy`,
    nameOf: word => `Type ${word} to confirm policy deletion`,
  },
];

/** Confirmed by one tick for all. */
export interface TickedKind {
  /**
   * Also what the tick is stored under, which is why one tick answers for all confirmations of the
   * kind.
   */
  kind: ConfirmationKind;
  title: string;
  /** Where it differs from the title. */
  name?: string;
  /**
   * Chooses the tone of the callout: 'warning' when true, 'info' when false.
   */
  isChargeable: boolean;
  /**
   * One line for each confirmation. The text is also its React key, so it must differ between
   * confirmations of the same kind.
   */
  lineOf: (confirmation: TableSettingsConfirmation) => string;
  /**
   * One note below all the lines. The mode it gets is the drafted one, or the table's own if the
   * draft has none, so the text fits the table as it will be after the save.
   */
  noteFor?: (billingMode: BillingMode) => string;
}

export const TICKED_KINDS: readonly TickedKind[] = [
  {
    kind: 'replica-create',
    title: 'Confirm replica creation',
    isChargeable: true,
    // Resource "eu-west-1", field "Region" and next value "new" would give "eu-west-1, Region:
    // new". A previous value is not shown for something about to be created.
    lineOf: ({ resource, field, nextValue }) => `${resource}, ${field}: ${nextValue}`,
    noteFor: () =>
      'DynamoDB copies the whole table into each new Region and then bills replicated writes, storage and reads there. Global tables require DynamoDB Streams (NEW_AND_OLD_IMAGES) and either on-demand capacity or auto scaling on provisioned tables.',
  },
  {
    kind: 'gsi-create',
    title: 'Confirm index creation',
    isChargeable: true,
    lineOf: ({ resource, field, nextValue }) => `${resource}, ${field}: ${nextValue}`,
    noteFor: billingMode =>
      billingMode === 'PROVISIONED'
        ? 'Each new index bills its own provisioned read and write capacity from the moment it is created, plus the write capacity consumed by backfilling.'
        : 'Backfilling a new index consumes write request units for every existing item and adds storage for the projected attributes.',
  },
  {
    kind: 'billing-mode',
    title: 'Confirm capacity mode change',
    isChargeable: false,
    // The limit and the price change are part of the line itself, as this kind has no noteFor.
    lineOf: ({ resource, previousValue, nextValue }) =>
      `${resource}: ${previousValue} → ${nextValue}. DynamoDB limits the changes within 24 hours, and pricing changes immediately.`,
  },
  {
    kind: 'table-class',
    title: 'Confirm pricing change',
    name: 'Confirm table class pricing change',
    isChargeable: false,
    // The title speaks of pricing only; the line tells which class is left and which one is taken.
    lineOf: ({ resource, previousValue, nextValue }) =>
      `${resource}: ${previousValue} → ${nextValue}. Storage and request pricing will change.`,
  },
  {
    kind: 'paid-prewarming',
    title: 'Confirm paid pre-warming',
    name: 'Confirm paid pre-warming charges',
    isChargeable: true,
    // Including the field keeps lines apart when one resource has several values raised.
    lineOf: ({ resource, field, previousValue, nextValue }) => `${resource}, ${field}: ${previousValue} → ${nextValue}`,
    noteFor: () => 'AWS charges for proactive warm-throughput increases.',
  },
];
