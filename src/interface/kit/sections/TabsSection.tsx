/*
 * Shows the two looks of the tabs, each controlled by a state value of its own. The underlined
 * tabs are built from a list of names, and the button inside a tab takes its name off that list.
 */
import X from 'lucide-react/icons/x';
import { useState } from 'react';
import { IconButton, Tabs } from '../../ui';
import { Sample, Section } from '../Sample';

export function TabsSection() {
  // Each name is the id of a tab and part of its labels, so the names must be unique; closing one
  // filters out every equal name.
  const [open, setOpen] = useState(['orders', 'customers', 'a-table-with-a-rather-long-name', 'Designer']);
  const [chosen, setChosen] = useState('orders');
  const [detail, setDetail] = useState('schema');

  // The label contains a close button, so the tab gets the bare name as aria-label; otherwise its
  // accessible name could take in "Close orders" as well.
  return (
    <Section title="Tabs">
      <Sample name="underline">
        <Tabs
          aria-label="Open tabs"
          value={chosen}
          onChange={setChosen}
          items={open.map(name => ({
            id: name,
            'aria-label': name,
            label: (
              <>
                {name}
                <IconButton
                  icon={<X aria-hidden className="size-3" />}
                  label={`Close ${name}`}
                  size="xs"
                  className="-mr-1 size-5"
                  onClick={() => setOpen(open.filter(other => other !== name))}
                />
              </>
            ),
          }))}
        />
        <div role="tabpanel" aria-label={chosen} className="text-soft">
          The items of {chosen}
        </div>
      </Sample>
      <Sample name="button-border">
        <Tabs
          aria-label="Table details"
          type="button-border"
          value={detail}
          onChange={setDetail}
          items={[
            { id: 'schema', label: 'Schema' },
            { id: 'metrics', label: 'Metrics' },
            { id: 'streams', label: 'Streams' },
          ]}
        />
      </Sample>
    </Section>
  );
}
