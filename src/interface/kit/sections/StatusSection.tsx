/*
 * Shows what reports a state: badges, callouts, empty states, spinners and progress bars, most of
 * them with fixed content. The one moving piece is a part that breaks on demand inside an error
 * boundary. Its counter sits outside the boundary, so the button that breaks the part can also
 * bring it back.
 */
import History from 'lucide-react/icons/history';
import KeyRound from 'lucide-react/icons/key-round';
import { useState } from 'react';
import {
  Badge,
  Button,
  Callout,
  EmptyState,
  type PaletteColor,
  PanelBoundary,
  ProgressBar,
  Spinner,
  type Tone,
} from '../../ui';
import { Sample, Section } from '../Sample';

/**
 * Each tone serves as React key, tone and text of a badge, so none may appear twice. The type
 * rejects an unknown name but does not notice a missing one: a tone added to the type has to be
 * added here by hand.
 */
const tones: Tone[] = ['neutral', 'info', 'accent', 'success', 'warning', 'danger'];
/**
 * The same holds for these palette names, which are shown with a dot.
 */
const colors: PaletteColor[] = [
  'gray',
  'slate',
  'brand',
  'indigo',
  'purple',
  'pink',
  'error',
  'orange',
  'warning',
  'success',
  'sky',
  'blue',
];

export function StatusSection() {
  // The warning callout passes its text as a string in braces, because JSX folds line breaks in
  // plain text and the \n would otherwise be shown as two characters. The progress bars show both
  // ends of the range, 0 and 100, and the middle.
  return (
    <Section title="Status">
      <Sample name="badges, by tone">
        {tones.map(tone => (
          <Badge key={tone} tone={tone}>
            {tone}
          </Badge>
        ))}
      </Sample>
      <Sample name="by colour">
        {colors.map(color => (
          <Badge key={color} color={color} dot>
            {color}
          </Badge>
        ))}
      </Sample>
      <Sample name="shapes">
        <Badge pill={false}>GSI</Badge>
        <Badge pill={false} color="sky" icon={KeyRound}>
          Key
        </Badge>
        <Badge size="sm" color="brand">
          12
        </Badge>
        <Badge size="sm" pill={false} tone="success" dot>
          Active
        </Badge>
      </Sample>
      <Sample name="callouts">
        <div className="grid w-full grid-cols-2 gap-3">
          <Callout icon title="Profile data may be stale">
            Reload the profile to see new tables.
          </Callout>
          <Callout tone="success" icon>
            All 3 changes were saved.
          </Callout>
          <Callout tone="warning" icon title="This reads the whole table">
            {'About 18,500 read units.\nAn index on status would read 40.'}
          </Callout>
          <Callout tone="danger" title="The table could not be read">
            User: arn:aws:iam::123456789012:user/reader is not authorized to perform: dynamodb:Scan on resource:
            arn:aws:dynamodb:eu-west-1:123456789012:table/orders
          </Callout>
        </div>
      </Sample>
      <FailingPart />
      <Sample name="empty states">
        <div className="grid w-full grid-cols-2 gap-3">
          <EmptyState
            className="rounded-panel border border-line"
            icon={History}
            title="No history yet"
            description="Queries that you run on this table are listed here, the newest first."
            actions={
              <>
                <Button variant="accent">Run a query</Button>
                <Button>Read more</Button>
              </>
            }
          />
          <EmptyState
            className="rounded-panel border border-line"
            size="sm"
            icon={History}
            title="No items match your query"
            description="Try fewer filters."
            actions={<Button size="xs">Clear filters</Button>}
          />
        </div>
      </Sample>
      <Sample name="spinner">
        <Spinner />
        <Spinner label="Loading tables" />
      </Sample>
      <Sample name="progress">
        <ProgressBar label="Nothing done" value={0} className="w-40" />
        <ProgressBar label="Half done" value={50} className="w-40" />
        <ProgressBar label="All done" value={100} className="w-40" />
      </Sample>
    </Section>
  );
}

/**
 * Demonstrates that an error stays within its panel. Each click raises the counter, which changes
 * both the state of the part and the boundary's resetKeys. From 0, the first click gives 1, which
 * is odd, so the part throws; the second gives 2, so it renders again.
 */
function FailingPart() {
  // Must stay out of the boundary's children: state held in the failing part would be lost with
  // it, and a button in there would vanish with the error.
  const [failures, setFailures] = useState(0);
  // Passing the counter in resetKeys tells the boundary that something has changed since the
  // error. Without it, the boundary would have no sign from here that the part is worth rendering
  // again.
  return (
    <Sample name="a part that fails alone">
      <Button size="xs" onClick={() => setFailures(failures + 1)}>
        Break it
      </Button>
      <PanelBoundary resetKeys={[failures]}>
        <Part isBroken={failures % 2 === 1} />
      </PanelBoundary>
    </Sample>
  );
}

/**
 * Throws while rendering, not in a click handler, because React error boundaries catch errors from
 * rendering but not those from event handlers.
 */
function Part({ isBroken }: { isBroken: boolean }) {
  if (isBroken) throw new Error('items.map is not a function');
  // A component may return a bare string; React renders it as text.
  return 'It works.';
}
