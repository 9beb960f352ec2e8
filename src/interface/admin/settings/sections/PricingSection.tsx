/*
 * Draws the choice of capacity mode and, where the table class is available, the choice of class.
 * Both go through `PricingCard`, which compares the draft's value with the table's, marks a
 * difference and reports a pick to its `onChange`. The section turns that pick into a partial
 * draft for `onEdit`, and the new value returns through the `draft` prop.
 */
import type { ReactNode } from 'react';
import type { BillingMode, TableClass } from '../../../../shared/protocol/tableSettings';
import { HelperText, RadioGroup, type RadioOption, SectionCard } from '../../../ui';
import { ChangedMark } from '../editors/pieces';
import { type SettingsSectionProps, sectionOf } from './SectionProps';

/**
 * Ties the option values to the union of the setting, so that a misspelt value does not compile.
 * The label is held to plain text because the card also shows it as the former value.
 */
type Choices<Value extends string> = readonly (RadioOption & { value: Value; label: string })[];

const BILLING_MODE_OPTIONS: Choices<BillingMode> = [
  { value: 'PAY_PER_REQUEST', label: 'On-demand', hint: 'Pay for each read and write.' },
  { value: 'PROVISIONED', label: 'Provisioned', hint: 'Pay for the capacity that you reserve.' },
];

const TABLE_CLASS_OPTIONS: Choices<TableClass> = [
  { value: 'STANDARD', label: 'Standard', hint: 'Lower request prices.' },
  { value: 'STANDARD_INFREQUENT_ACCESS', label: 'Standard-IA', hint: 'Lower storage prices, for rarely read data.' },
];

/** What the table's requests and its storage cost. */
export const PricingSection = sectionOf(['billingMode', 'tableClass'], (props: SettingsSectionProps) => {
  // The two members listed for `sectionOf` above are the only ones read from the draft here;
  // reading another one means adding it there.
  const { snapshot, draft, isReadOnly, onEdit } = props;
  return (
    <>
      <PricingCard
        kicker="Read/write pricing"
        title="Capacity mode"
        options={BILLING_MODE_OPTIONS}
        current={snapshot.billingMode}
        value={draft.billingMode}
        lastChange={snapshot.lastBillingModeUpdate}
        isDisabled={isReadOnly}
        onChange={billingMode => onEdit({ billingMode })}
      >
        DynamoDB limits the changes of the capacity mode within 24 hours. Switching to provisioned sends the table and
        every GSI capacity in a single update.
      </PricingCard>
      {snapshot.features.tableClass.available && (
        <PricingCard
          kicker="Storage and request pricing"
          title="Table class"
          options={TABLE_CLASS_OPTIONS}
          current={snapshot.tableClass}
          value={draft.tableClass}
          lastChange={snapshot.lastTableClassUpdate}
          isDisabled={isReadOnly}
          onChange={tableClass => onEdit({ tableClass })}
        >
          The class also applies to every secondary index. AWS permits no more than two class changes in a trailing
          30-day period and validates that transition when you save.
        </PricingCard>
      )}
    </>
  );
});

interface PricingCardProps<Value extends string> {
  kicker: string;
  title: string;
  options: Choices<Value>;
  /** As the table has it. */
  current: Value;
  /**
   * Undefined when the draft leaves the setting out; the card then shows `current`.
   */
  value: Value | undefined;
  /**
   * A time that `Date` can parse. Without one the card has no "Last changed" note.
   */
  lastChange: string | undefined;
  isDisabled: boolean;
  onChange: (value: Value) => void;
  /** What to know before changing it. */
  children: ReactNode;
}

function PricingCard<Value extends string>(props: PricingCardProps<Value>) {
  // The default makes an absent draft value equal to `current`, so the table's own choice is
  // selected and nothing is marked.
  const { kicker, title, options, current, value = current, lastChange, isDisabled, onChange, children } = props;
  // False while nothing differs, otherwise the label of the table's choice: with PROVISIONED in
  // the table and PAY_PER_REQUEST in the draft it is "Provisioned". A current value that is not
  // among the options gives undefined.
  const was = value !== current && options.find(option => option.value === current)?.label;
  return (
    <SectionCard
      kicker={kicker}
      title={
        <>
          {title}
          <ChangedMark was={was} />
        </>
      }
      aside={lastChange && `Last changed ${new Date(lastChange).toLocaleString()}`}
    >
      <RadioGroup
        aria-label={title}
        orientation="horizontal"
        options={options}
        value={value}
        onChange={onChange}
        isDisabled={isDisabled}
      />
      <HelperText className="mt-3">{children}</HelperText>
    </SectionCard>
  );
}
