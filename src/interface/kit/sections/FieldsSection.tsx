/*
 * Lays out the text, number and multi-line inputs in their sizes and states, such as required,
 * invalid and disabled. Most of them are bound to one of three state values, so typing in one
 * changes the others with the same binding. The search boxes, the plain text areas and the second
 * form row get neither a value nor a handler from here.
 */
import Search from 'lucide-react/icons/search';
import { useState } from 'react';
import { Button, FormField, GrowingTextArea, Input, NumberInput, TextArea } from '../../ui';
import { Sample, Section } from '../Sample';

export function FieldsSection() {
  // Shared by the table name inputs, the disabled input, the growing text area and the first form
  // row. Lines typed into the growing text area therefore reach the single-line inputs too.
  const [text, setText] = useState('orders');
  // Bound to the password input alone, so editing it leaves the other fields as they are.
  const [secret, setSecret] = useState('wJalrXUtnFEMI');
  // Shared by the number inputs of all sizes. Only "Items per page" sets minValue 1 and step 10;
  // the others pass no limits, so a change made in one of them is not held to that minimum by
  // anything here.
  const [count, setCount] = useState<number>(100);
  // Spread as the first props of an input, so props written after it would win over it. It brings
  // no label, which is why the inputs without a visible one add an aria-label.
  const field = { value: text, onChange: setText };

  // In the form rows the label belongs to FormField and the id goes to the inner input through
  // inputProps. The two must be equal within a row and differ between rows ("key-id" and
  // "key-id-2"), or a label would point at no input or at the wrong one.
  return (
    <Section title="Fields">
      <Sample name="text">
        <Input {...field} label="Table name" hint="3 to 255 letters, digits, dots and dashes." className="w-56" />
        <Input {...field} label="Table name" isRequired hint="Needed to go on." className="w-56" />
        <Input
          {...field}
          label="Table name"
          isRequired
          isInvalid
          hint="A table of this name exists."
          className="w-56"
        />
      </Sample>
      <Sample name="kinds">
        <Input icon={Search} type="search" placeholder="Filter tables…" className="w-56" />
        <Input type="password" value={secret} onChange={setSecret} aria-label="Secret access key" className="w-56" />
        <Input {...field} isDisabled aria-label="Disabled" className="w-56" />
      </Sample>
      <Sample name="xs, in bars">
        <Input {...field} size="xs" aria-label="Table name, xs" className="w-56" />
        <Input size="xs" icon={Search} placeholder="Search" isInvalid className="w-56" />
        <NumberInput size="xs" value={count} onChange={setCount} aria-label="Count, xs" className="w-28" />
        <Button size="xs">Run</Button>
      </Sample>
      <Sample name="md">
        <Input {...field} size="md" aria-label="Table name, md" className="w-56" />
        <Input size="md" icon={Search} placeholder="Search" isInvalid className="w-56" />
        <NumberInput size="md" value={count} onChange={setCount} aria-label="Count, md" className="w-28" />
      </Sample>
      <Sample name="numbers">
        <NumberInput label="Items per page" minValue={1} step={10} value={count} onChange={setCount} className="w-28" />
        <NumberInput label="Invalid" isInvalid value={count} onChange={setCount} className="w-28" />
        <NumberInput label="Disabled" isDisabled value={count} onChange={setCount} className="w-28" />
        <output className="self-end pb-2 text-soft">Count: {String(count)}</output>
      </Sample>
      <Sample name="text area">
        <TextArea placeholder="Absolute paths, one a line" className="w-80" />
        <TextArea label="Notes" hint="Markdown" isInvalid className="w-56" rows={2} />
        <GrowingTextArea label="Grows with its text" value={text} onChange={setText} className="w-56" />
      </Sample>
      <Sample name="form rows">
        <FormField label="Access key ID" htmlFor="key-id" isRequired hint="Begins with AKIA." className="w-56">
          <Input {...field} inputProps={{ id: 'key-id' }} />
        </FormField>
        <FormField label="Access key ID" htmlFor="key-id-2" error="Enter an access key ID." className="w-56">
          <Input inputProps={{ id: 'key-id-2' }} isInvalid />
        </FormField>
      </Sample>
    </Section>
  );
}
