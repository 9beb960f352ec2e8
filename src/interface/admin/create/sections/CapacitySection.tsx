/*
 * Lets the user choose how the new table's capacity is paid for and, in provisioned mode, how many
 * units it gets. The section keeps no state: it shows the table it is given and reports each edit
 * as a function from the table before to the table after. The two links lead to pages outside the
 * application.
 */
import { platform } from '../../../platform';
import { notifyError } from '../../../state/Notifications';
import { Button, HelperText, Input, RadioGroup, SectionCard } from '../../../ui';
import { parseCapacityUnits } from '../table/parseTypedText';
import { PLAIN_TEXT } from './plainText';
import type { SectionProps } from './SectionProps';

const CAPACITY_MODES = [
  { value: 'On-Demand', label: 'On-Demand', hint: 'Pay per request; no capacity planning.' },
  { value: 'Provisioned', label: 'Provisioned', hint: 'Reserve read/write capacity units.' },
] as const;

/**
 * Keyed by the values of CAPACITY_MODES; a mode added there needs a text here.
 */
const EXPLANATIONS = {
  'On-Demand': 'Pay for WRU (Write Request Units) and RRU (Read Request Units).',
  Provisioned: 'Pay for provisioned number of RCU (Read Capacity Units) and WCU (Write Capacity Units).',
};

const CAPACITY_GUIDE = 'https://docs.aws.amazon.com/amazondynamodb/latest/developerguide/capacity-mode.html';
const PRICING_CALCULATOR = 'https://calculator.aws/#/createCalculator/DynamoDB';

export function CapacitySection({ table, onChange }: SectionProps) {
  const { capacityMode } = table;
  // Builds both unit fields from one template. A stored 0 is falsy and shows as an empty field, so
  // the placeholder appears instead of a 0 in front of what is typed next.
  const unitsInput = (kind: 'Read' | 'Write', name: 'readCapacityUnits' | 'writeCapacityUnits') => (
    <Input
      label={`${kind} capacity units`}
      placeholder={`${kind} Capacity Units`}
      value={String(table[name] || '')}
      onChange={text => onChange(before => ({ ...before, [name]: parseCapacityUnits(text) }))}
      inputProps={{ ...PLAIN_TEXT, inputMode: 'numeric' }}
    />
  );
  // Choosing a mode changes nothing but capacityMode. Units entered under Provisioned stay in the
  // table while On-Demand hides their fields, and show again on switching back.
  return (
    <SectionCard kicker="Read/write pricing" title="Capacity mode">
      <div className="flex flex-col gap-4">
        <RadioGroup
          aria-label="Capacity mode"
          orientation="horizontal"
          options={CAPACITY_MODES}
          value={capacityMode}
          onChange={mode => onChange(before => ({ ...before, capacityMode: mode }))}
        />
        <HelperText>
          {EXPLANATIONS[capacityMode]} <HelpLink address={CAPACITY_GUIDE}>Learn More</HelpLink>
        </HelperText>
        {capacityMode === 'Provisioned' && (
          <div className="grid grid-cols-2 gap-3">
            {unitsInput('Read', 'readCapacityUnits')}
            {unitsInput('Write', 'writeCapacityUnits')}
            <HelpLink address={PRICING_CALCULATOR}>Estimate Costs</HelpLink>
          </div>
        )}
      </div>
    </SectionCard>
  );
}

function HelpLink({ address, children }: { address: string; children: string }) {
  // The click handler does not wait for the promise, so a failure is caught here and shown as a
  // notification; otherwise it would be an unhandled rejection.
  const open = () =>
    void platform.shell.openExternal(address).catch(error => notifyError(error, 'The page could not be opened'));
  return (
    <Button variant="link" className="justify-self-start text-bar" onClick={open}>
      {children}
    </Button>
  );
}
