/*
 * Shows the button control in its sizes, variants and states, a row for each theme. The disabled
 * and width rows are fixed, while the busy and toggle rows have state, so that the change from one
 * look to the other can be watched.
 */
import Check from 'lucide-react/icons/check';
import ChevronDown from 'lucide-react/icons/chevron-down';
import Play from 'lucide-react/icons/play';
import Plus from 'lucide-react/icons/plus';
import Save from 'lucide-react/icons/save';
import Trash2 from 'lucide-react/icons/trash-2';
import { useState } from 'react';
import { Button, type ButtonVariant } from '../../ui';
import { Sample, Section } from '../Sample';

/**
 * Used for the rows of sizes and the disabled row. The variant pressed is not in it, as it is
 * shown with its two states in the toggle row.
 */
const variants: ButtonVariant[] = ['accent', 'secondary', 'ghost', 'danger', 'link'];

export function ButtonsSection() {
  // Shared by the two toggle buttons, the second of which shows the opposite, so a click on either
  // flips both and one of them is always pressed.
  const [isOn, setOn] = useState(true);
  // Begins as true so that the loading look is there at once. The last button of the busy row
  // flips it for all the others and is never loading itself, or it could not be used to end the
  // state.
  const [isBusy, setBusy] = useState(true);
  // Each of the three sizes gets the five variants and three buttons with icons, eight in a row.
  // The accent variant has a real label, the others show their own name.
  return (
    <Section title="Buttons">
      {(['xs', 'sm', 'md'] as const).map(size => (
        <Sample key={size} name={size}>
          {variants.map(variant => (
            <Button key={variant} size={size} variant={variant}>
              {variant === 'accent' ? 'Save Changes' : variant}
            </Button>
          ))}
          <Button size={size} variant="accent" icon={Save}>
            Save
          </Button>
          <Button size={size} icon={Plus}>
            Item
          </Button>
          <Button size={size} iconTrailing={ChevronDown}>
            Export
          </Button>
        </Sample>
      ))}
      <Sample name="disabled">
        {variants.map(variant => (
          <Button key={variant} variant={variant} isDisabled icon={Trash2}>
            {variant}
          </Button>
        ))}
      </Sample>
      <Sample name="busy">
        <Button variant="accent" icon={Play} isLoading={isBusy}>
          Query
        </Button>
        <Button variant="accent" isLoading={isBusy}>
          Running…
        </Button>
        <Button isLoading={isBusy}>Copying…</Button>
        <Button icon={Check} isLoading={isBusy} size="xs">
          Check
        </Button>
        <Button variant="danger" isLoading={isBusy} size="xs">
          Deleting…
        </Button>
        <Button variant="accent" icon={Save} otherTexts={['Save Item']} isLoading={isBusy}>
          {isBusy ? 'Saving…' : 'Save Item'}
        </Button>
        <Button variant="ghost" size="xs" onClick={() => setBusy(!isBusy)}>
          {isBusy ? 'Finish' : 'Start'}
        </Button>
      </Sample>
      <Sample name="toggle">
        <Button variant="pressed" isPressed={isOn} onClick={() => setOn(!isOn)}>
          Show keys
        </Button>
        <Button variant="pressed" isPressed={!isOn} onClick={() => setOn(!isOn)} size="xs">
          Hide keys
        </Button>
      </Sample>
      <Sample name="widths">
        <Button minWidth="96px">OK</Button>
        <Button minWidth="96px">Cancel</Button>
        <div className="w-48">
          <Button fullWidth>Full width</Button>
        </div>
      </Sample>
    </Section>
  );
}
