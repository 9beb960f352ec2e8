/*
 * Shows the controls that choose from a list: select, combo box, native select, chips, and groups
 * that join them with inputs. The option lists are constants outside the component, while the
 * chosen values live in its state. Controls of one kind mostly share a value, so a choice made in
 * one shows in its siblings.
 */
import { useState } from 'react';
import { attachClassName, ComboBox, Input, InputGroup, MultiSelectChips, NativeSelect, Select } from '../../ui';
import { Sample, Section } from '../Sample';

/**
 * Turns each name into an option whose value and label are the same, and disables just one:
 * "us-west-1" becomes an option with isDisabled true, "eu-west-1" one with false. The selects and
 * the chips both take this list.
 */
const regions = ['us-east-1', 'us-east-2', 'us-west-1', 'us-west-2', 'eu-west-1', 'eu-central-1', 'ap-southeast-2'].map(
  name => ({ value: name, label: name, isDisabled: name === 'us-west-1' }),
);
/**
 * The index starts at 0, so the names run from table-1 to table-3000. They fill the combo box that
 * allows no custom value and show how it copes with a very long list.
 */
const tables = Array.from({ length: 3000 }, (_, index) => `table-${index + 1}`);
/**
 * These go to the native selects and mark an option with disabled, while the region options use
 * isDisabled. Keep the two spellings apart when copying an entry from one list to the other.
 */
const operators = [
  { value: '=', label: '=' },
  { value: 'begins_with', label: 'begins with' },
  { value: 'between', label: 'between', disabled: true },
];
/**
 * The last label is much wider than the narrow select it is used in, which shows what happens to
 * text that does not fit.
 */
const types = [
  { value: 'S', label: 'String' },
  { value: 'N', label: 'Number' },
  { value: 'B', label: 'Binary data that a rather long label describes' },
];

export function ListsSection() {
  const [region, setRegion] = useState('eu-west-1');
  // Empty at the start, so the first combo box opens with nothing entered; the output beside it
  // prints what onChange reports.
  const [attribute, setAttribute] = useState('');
  const [operator, setOperator] = useState('=');
  const [type, setType] = useState('S');
  // The second entry is not among the region options, so the chips also have to show a value that
  // has no option, and one too long for a chip. The disabled field shows the same array.
  const [excluded, setExcluded] = useState(['us-east-2', 'a-profile-with-a-name-that-does-not-fit-into-a-chip']);
  // Spread into the selects that share the region. The select named "Nothing chosen" leaves it out
  // on purpose of its state: it gets options but no value.
  const regionChoice = { options: regions, value: region, onChange: setRegion };
  // One operator for the native selects of the system list, the groups and the xs bar, so changing
  // it in one place changes it in all of them.
  const operatorChoice = { options: operators, value: operator, onChange: setOperator };

  // Within a group, each control is told its place: start, middle or end. Selects and combo boxes
  // take it as attach, whereas a plain Input gets it as a class on its wrapper through
  // attachClassName. Whoever moves or adds a control in a group has to adapt these places too.
  return (
    <Section title="Lists of choices">
      <Sample name="select">
        <Select {...regionChoice} label="Region" hint="Where the table is." className="w-44" />
        <Select {...regionChoice} label="Region" isSearchable hint="Type to search." className="w-44" />
        <Select options={regions} aria-label="Nothing chosen" className="w-40 self-center" />
        <Select {...regionChoice} isDisabled aria-label="Disabled" className="w-40 self-center" />
      </Sample>
      <Sample name="combo box">
        <ComboBox
          options={['createdAt', 'CreatedBy', 'customerId', 'status', 'total', 'überweisung']}
          value={attribute}
          onChange={setAttribute}
          placeholder="Attribute name"
          className="w-44"
        />
        <ComboBox options={tables} placeholder="3,000 tables" allowsCustomValue={false} className="w-44" />
        <output className="text-soft">Attribute: {attribute}</output>
      </Sample>
      <Sample name="system list">
        <NativeSelect {...operatorChoice} aria-label="Operator" className="self-end" />
        <NativeSelect {...operatorChoice} label="Operator" className="w-32" />
        <NativeSelect {...operatorChoice} disabled aria-label="Disabled operator" className="self-end" />
      </Sample>
      <Sample name="chips">
        <MultiSelectChips
          aria-label="Excluded regions"
          options={regions}
          value={excluded}
          onChange={setExcluded}
          placeholder="Add a region to exclude…"
          className="w-96"
        />
        <MultiSelectChips aria-label="Off" options={regions} value={excluded} onChange={setExcluded} isDisabled />
      </Sample>
      <Sample name="groups">
        <InputGroup className="w-80">
          <Input placeholder="Value" wrapperClassName={attachClassName('start')} className="flex-1" />
          <Select options={types} value={type} onChange={setType} attach="end" aria-label="Type" className="w-28" />
        </InputGroup>
        <InputGroup className="w-96">
          <ComboBox options={['id', 'status']} placeholder="Attribute" attach="start" hideChevron className="flex-1" />
          <NativeSelect {...operatorChoice} attach="middle" aria-label="Is" />
          <Input placeholder="Value" wrapperClassName={attachClassName('end')} className="w-28" />
        </InputGroup>
      </Sample>
      <Sample name="xs, in bars">
        <NativeSelect options={['AND', 'OR']} size="xs" aria-label="Combine" />
        <InputGroup>
          <ComboBox options={['id', 'status']} placeholder="Attribute" size="xs" attach="start" className="w-36" />
          <NativeSelect {...operatorChoice} size="xs" attach="middle" aria-label="Operator, xs" />
          <Input placeholder="Value" size="xs" wrapperClassName={attachClassName('end')} className="w-28" />
        </InputGroup>
        <Select {...regionChoice} size="xs" aria-label="Region, xs" className="w-36" />
      </Sample>
    </Section>
  );
}
