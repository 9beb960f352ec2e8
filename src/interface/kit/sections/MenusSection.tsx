/*
 * Shows dropdown menus, context menus, popovers, a hover card and a guided tour. The menu entries
 * come from one small factory whose handler writes the chosen label to state, where the output
 * prints it. A right click on one of the two row buttons also stores that row's name, which is put
 * before the label until the menu closes.
 */
import ChevronDown from 'lucide-react/icons/chevron-down';
import Copy from 'lucide-react/icons/copy';
import Ellipsis from 'lucide-react/icons/ellipsis';
import EyeOff from 'lucide-react/icons/eye-off';
import Pencil from 'lucide-react/icons/pencil';
import Trash2 from 'lucide-react/icons/trash-2';
import { useState } from 'react';
import {
  Button,
  ContextMenu,
  DropdownMenu,
  GuidedTour,
  HintPopover,
  HoverCard,
  IconButton,
  type MenuEntry,
  Popover,
  TooltipTrigger,
} from '../../ui';
import { Sample, Section } from '../Sample';

/**
 * The selectors must match the ids of the button and the span in the guided tour sample; renaming
 * an id there without changing it here leaves a step without its element.
 */
const TOUR = [
  { element: '#tour-start', text: 'Each step explains one control.' },
  { element: '#tour-end', text: 'The last one ends the tour.' },
];

export function MenusSection() {
  const [chosen, setChosen] = useState('nothing yet');
  // A prefix for the chosen label. A right click on "orders" sets it to "orders: ", so choosing
  // Copy prints "orders: Copy"; the outer context menu empties it on closing, so the same entry in
  // the export menu prints just "Copy".
  const [row, setRow] = useState('');
  const [isTourOpen, setTourOpen] = useState(false);

  // The handler reads row from the render that made the entry, so entries must be built anew in
  // each render; built once, they would keep printing an old prefix. Because rest is spread last,
  // it can add fields and also replace the label or the handler.
  const entry = (label: string, rest: Partial<MenuEntry> = {}): MenuEntry => ({
    label,
    onSelect: () => setChosen(row + label),
    ...rest,
  });
  // Used by both the export menu and the outer context menu, with a submenu, disabled entries, a
  // long label and a dangerous one. The shortcuts are only text here: this component binds no keys
  // to them. Without "as const" the separator's type would widen to string. A submenu entry
  // reports its own label, so JSON under "Copy as" prints "JSON".
  const entries = [
    entry('Edit', { icon: Pencil, shortcut: '↵' }),
    entry('Copy', { icon: Copy, shortcut: 'Ctrl+C' }),
    entry('Copy as', { items: [entry('JSON'), entry('CSV'), entry('SQL', { isDisabled: true })] }),
    entry('Open the schema in a new window and keep this one where it is'),
    entry('Restore', { isDisabled: true }),
    { type: 'separator' as const },
    entry('Delete', { icon: Trash2, danger: true, shortcut: 'Del' }),
  ];

  // The inner context menu lies within the region of the outer one but outside both row buttons,
  // so a right click there sets no prefix. Another context menu gets an empty list, to show the
  // case without entries. The popover's content is a function that receives close, which lets its
  // Done button shut it from within.
  return (
    <Section title="Menus and popovers">
      <Sample name="menus">
        <DropdownMenu items={entries} aria-label="Export options">
          <Button size="xs" iconTrailing={ChevronDown}>
            Export
          </Button>
        </DropdownMenu>
        <DropdownMenu items={[entry('JSON'), entry('CSV')]} placement="bottom end">
          <IconButton icon={Ellipsis} label="More" size="xs" />
        </DropdownMenu>
        <DropdownMenu items={Array.from({ length: 60 }, (_, index) => entry(`Table ${index + 1}`))}>
          <Button size="xs">A long one</Button>
        </DropdownMenu>
        <output className="text-soft">Chosen: {chosen}</output>
      </Sample>
      <Sample name="context menu">
        <ContextMenu items={entries} aria-label="Item actions" onOpenChange={isOpen => !isOpen && setRow('')}>
          {['orders', 'customers'].map(name => (
            <button
              type="button"
              key={name}
              className="h-16 w-40 rounded-field border border-line-strong border-dashed text-soft"
              onContextMenu={() => setRow(`${name}: `)}
            >
              {name}
            </button>
          ))}
          <ContextMenu items={[entry('Inner action')]} aria-label="Inner actions">
            <span className="rounded-control bg-sunken px-3 py-2">inner region</span>
          </ContextMenu>
        </ContextMenu>
        <ContextMenu items={[]}>
          <span className="text-faint">no entries</span>
        </ContextMenu>
      </Sample>
      <Sample name="popovers">
        <Popover
          aria-label="Columns"
          content={close => (
            <div className="flex flex-col items-start gap-3">
              Choose which columns to show.
              <div className="flex gap-2">
                <Button size="xs" onClick={close}>
                  Done
                </Button>
                <IconButton icon={EyeOff} label="Hide all" size="xs" />
              </div>
            </div>
          )}
        >
          <Button size="xs">Popover</Button>
        </Popover>
        <HintPopover aria-label="Scan estimate" content="About 1.2 million items, 18,500 read units.">
          <Button size="xs" variant="link">
            Scan estimate
          </Button>
        </HintPopover>
        <HoverCard aria-label="Time to live" content="UTC: Tue, 14 Nov 2023 22:13:20 GMT">
          <TooltipTrigger>1700000000</TooltipTrigger>
        </HoverCard>
      </Sample>
      <Sample name="guided tour">
        <Button id="tour-start" size="xs" onClick={() => setTourOpen(true)}>
          Start the tour
        </Button>
        <span id="tour-end">The second control</span>
        <GuidedTour steps={TOUR} isOpen={isTourOpen} onClose={() => setTourOpen(false)} />
      </Sample>
    </Section>
  );
}
