/*
 * Fills a tab that has no table, either with the full page or with the artwork alone. A flag in
 * page storage decides which: the checkbox under the recent tables writes it, and the component
 * reads it on each render, before anything else. The rest is put together from parts that need no
 * data from here, apart from the tip and the list of shortcuts.
 */
import Clock from 'lucide-react/icons/clock';
import Keyboard from 'lucide-react/icons/keyboard';
import Lightbulb from 'lucide-react/icons/lightbulb';
import type { PropsWithChildren } from 'react';
import type { UiCommand } from '../../../shared/protocol/commands';
import { Checkbox, type Icon, Kbd, renderIcon, SectionLabel } from '../../ui';
import { pageStorage } from '../../utils/pageStorage';
import { commandShortcut } from '../../utils/shortcuts';
import { useStoredValue } from '../../utils/storage/useStoredValue';
import { RecentTables } from './RecentTables';
import { DYNAMODB_TIPS } from './tips';
import { WelcomeArtwork } from './WelcomeArtwork';

/**
 * Candidates only: the page filters out a command that has no shortcut, so no row stands there
 * without keys. The command is also the React key of its row, so it must not occur twice.
 */
const WELCOME_SHORTCUTS: readonly { label: string; command: UiCommand }[] = [
  { label: 'Command Palette', command: 'UI/COMMANDER' },
  { label: 'Bookmark query', command: 'UI/OPEN_BOOKMARK' },
  { label: 'Save changes', command: 'UI/SAVE_CHANGES' },
  { label: 'New tab', command: 'UI/NEW_TAB' },
  { label: 'Settings', command: 'UI/SETTINGS' },
];

/** The same one until the page loads again. */
const tip = DYNAMODB_TIPS[Math.floor(Math.random() * DYNAMODB_TIPS.length)];

/** Where work begins in a tab without a table. */
export function WelcomeScreen() {
  // What is stored is the negative, "hidden", while the checkbox asks the positive. Unticking
  // gives isWanted = false, which stores true. The checkbox is drawn only while the page is shown,
  // which is why it can be selected at all times.
  const [isHidden, setHidden] = useStoredValue(pageStorage.isWelcomePageHidden);
  if (isHidden) {
    return (
      <div className="m-auto">
        <WelcomeArtwork />
      </div>
    );
  }
  return (
    <div className="mx-auto grid w-full max-w-220 grid-cols-1 items-start gap-x-12 gap-y-8 px-8 pt-[14vh] pb-8 lg:grid-cols-[minmax(0,3fr)_minmax(0,2fr)]">
      <Panel title="Recently opened" icon={Clock}>
        <RecentTables />
        <Checkbox label="Show welcome page on startup" isSelected onChange={isWanted => setHidden(!isWanted)} />
      </Panel>
      <div className="flex flex-col gap-8">
        <Panel title="DynamoDB tip" icon={Lightbulb}>
          <p className="text-pretty text-soft">{tip}</p>
        </Panel>
        <Panel title="Keyboard shortcuts" icon={Keyboard}>
          <ul className="flex flex-col gap-2 text-soft">
            {WELCOME_SHORTCUTS.filter(({ command }) => commandShortcut(command)).map(({ label, command }) => (
              <li key={command} className="flex items-center justify-between">
                {label}
                <Kbd>{commandShortcut(command)}</Kbd>
              </li>
            ))}
          </ul>
        </Panel>
      </div>
    </div>
  );
}

/**
 * Gives the three blocks of the page the same head, with the title as a second-level heading.
 */
function Panel({ title, icon, children }: PropsWithChildren<{ title: string; icon: Icon }>) {
  return (
    <section className="flex flex-col gap-3">
      <header className="flex items-center gap-2 border-line border-b pb-2 text-faint">
        {renderIcon(icon, 'size-3.5')}
        <SectionLabel as="h2">{title}</SectionLabel>
      </header>
      {children}
    </section>
  );
}
