/*
 * Shows the controls for choosing: check boxes, toggles, radio groups and segmented controls, with
 * their disabled and read-only forms. Samples of one kind share state, so a click on one moves its
 * siblings and shows how they look when their value changes from outside. Nothing is kept beyond
 * the page.
 */
import Braces from 'lucide-react/icons/braces';
import List from 'lucide-react/icons/list';
import Table2 from 'lucide-react/icons/table-2';
import { useState } from 'react';
import { Checkbox, RadioGroup, type RadioOption, SegmentedControl, Toggle } from '../../ui';
import { Sample, Section } from '../Sample';

/**
 * The last option is disabled and has no hint, which shows both cases in one group. The horizontal
 * group uses the same options with the hints removed.
 */
const capacityModes: RadioOption[] = [
  { value: 'on-demand', label: 'On-demand', hint: 'You pay for each request.' },
  { value: 'provisioned', label: 'Provisioned', hint: 'You reserve read and write units.' },
  { value: 'reserved', label: 'Reserved', isDisabled: true },
];

/**
 * Kept as constants so that the type of the view state below can be derived from the values. A
 * value added here is then accepted there too.
 */
const views = [
  { value: 'table', icon: Table2, 'aria-label': 'Table View' },
  { value: 'attributes', icon: List, 'aria-label': 'Attributes View' },
  { value: 'json', icon: Braces, 'aria-label': 'Raw JSON view', isDisabled: true },
] as const;

export function ChoicesSection() {
  const [isOn, setOn] = useState(true);
  // Shared by the upright and the horizontal radio group, so both show the same choice.
  const [mode, setMode] = useState('on-demand');
  const [view, setView] = useState<(typeof views)[number]['value']>('table');
  // Drives two segmented controls with the same values under different labels: choosing Last day
  // sets Query, and the filter control moves to Query as well. SQL is disabled in the time range
  // but not in the filter, so choosing it there shows a disabled segment as the selected one.
  const [filterMode, setFilterMode] = useState<'Simple' | 'Query' | 'SQL'>('Simple');
  // Spread into most check boxes and toggles to tie them to one value. The second of each kind is
  // wired by hand to the opposite value, and one disabled sample of each kind gets neither value
  // nor handler, to show it unselected.
  const choice = { isSelected: isOn, onChange: setOn };

  return (
    <Section title="Choices">
      <Sample name="check boxes">
        <div className="grid grid-cols-3 items-start gap-x-8 gap-y-3">
          <Checkbox {...choice} label="Enable streaming" hint="Sends every change to a stream." />
          <Checkbox isSelected={!isOn} onChange={() => setOn(!isOn)} label="Freeze key columns" />
          <Checkbox {...choice} aria-label="Boolean value" />
          <Checkbox {...choice} label="Disabled" isDisabled />
          <Checkbox label="Disabled" isDisabled />
          <Checkbox {...choice} label="Read-only" isReadOnly />
        </div>
      </Sample>
      <Sample name="toggles">
        <div className="grid grid-cols-3 items-start gap-x-8 gap-y-3">
          <Toggle {...choice} label="Load regions lazily" hint="Tables are listed when you open a region." />
          <Toggle isSelected={!isOn} onChange={() => setOn(!isOn)} label="Enable MCP server" />
          <Toggle {...choice} aria-label="Auto-refresh" />
          <Toggle {...choice} label="Disabled" isDisabled />
          <Toggle label="Disabled" isDisabled />
          <Toggle {...choice} label="Read-only" isReadOnly />
        </div>
      </Sample>
      <Sample name="radio groups">
        <RadioGroup aria-label="Capacity mode" options={capacityModes} value={mode} onChange={setMode} />
        <RadioGroup
          aria-label="Capacity mode, in a row"
          className="ml-8"
          orientation="horizontal"
          options={capacityModes.map(option => ({ ...option, hint: undefined }))}
          value={mode}
          onChange={setMode}
        />
      </Sample>
      <Sample name="segments">
        <SegmentedControl
          aria-label="Filter mode"
          size="xs"
          options={[
            { value: 'Simple', label: 'Simple' },
            { value: 'Query', label: 'Query' },
            { value: 'SQL', label: 'SQL' },
          ]}
          value={filterMode}
          onChange={setFilterMode}
        />
        <SegmentedControl aria-label="Table view" size="xs" options={views} value={view} onChange={setView} />
        <SegmentedControl
          aria-label="Time range"
          options={[
            { value: 'Simple', label: 'Last hour' },
            { value: 'Query', label: 'Last day' },
            { value: 'SQL', label: 'Last week', isDisabled: true },
          ]}
          value={filterMode}
          onChange={setFilterMode}
        />
      </Sample>
    </Section>
  );
}
