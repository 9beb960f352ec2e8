/*
 * Replaces the real screens with bare elements, so that tests of the window frame can find them by
 * text or label and trigger their callbacks. Most are plain functions of their props; the
 * exceptions are the data section, which dispatches to the shared item operations, and the manager
 * host, which reports from an effect and counts in module state. Props are derived from the real
 * screens by type only, so a changed prop shows up when types are checked while the real modules
 * are not loaded from here.
 */
import { type PropsWithChildren, useContext, useEffect } from 'react';
import type * as screens from '../../src/interface/app/screens';
import { ItemOperationsContext } from '../../src/interface/state/operations';
import type { UpdatesManager } from '../../src/interface/workspace';

/*
 * Stand in for the screens that the frame of the main window shows but others build:
 *
 *   vi.mock('../screens', () => import('.../test/support/fakeScreens'));
 */

export const sectionScreens: typeof screens.sectionScreens = {
  '': {},
  FAVORITES: {},
  AI: {},
  IMPORTEXPORT: {},
  DESIGNER: {},
  NEW_TABLE: {},
  IMPORT_TABLE: {},
  DATA: {
    // Flattens the tables of all regions into one list of buttons. Choosing one passes the full
    // path of profile, region and table, so "users" in eu-west-1 of profile "dev" gives
    // "dev#eu-west-1#users". Buttons show the table name alone, so equal names in two regions
    // would look the same and share a React key.
    sidePanel: ({ tab, regions, chooseTable }) => (
      <ul aria-label={`Tables of ${tab.profileName}`}>
        {regions.flatMap(region =>
          region.tables.map(({ tableName }) => (
            <li key={tableName}>
              <button type="button" onClick={() => chooseTable(`${tab.profileName}#${region.name}#${tableName}`)}>
                {tableName}
              </button>
            </li>
          )),
        )}
      </ul>
    ),
  },
  HISTORY: { isPanelOfTab: true, sidePanel: ({ tab }) => <p>History of {tab.title}</p> },
  BUILDER: { needsTable: true, isKept: true, content: ({ tab }) => <p>Operations on {tab.title}</p> },
  SETTINGS: { content: () => <p>Settings pages</p> },
};

export const ProfileLoadingScreen = () => <p>Loading profiles</p>;
export const NoUsableProfileScreen = () => <p>No usable profile</p>;

export function ProfileSelector({ selectedValue, options, onValueChange }: ScreenProps<'ProfileSelector'>) {
  return (
    <select aria-label="Active profile" value={selectedValue} onChange={event => onValueChange(event.target.value)}>
      {options.map(name => (
        <option key={name}>{name}</option>
      ))}
    </select>
  );
}

export function ReloadProfileButton({ onReload }: ScreenProps<'ReloadProfileButton'>) {
  return (
    <button type="button" onClick={onReload}>
      Reload profile
    </button>
  );
}

/**
 * Submitting always sends the code 123456. Both buttons end by closing the modal and setting the
 * loading state, but in different orders: submitting turns loading on before it closes, skipping
 * closes before it turns loading off.
 */
export function MfaModal({ profileName, setLoading, onClose, onSubmit, onSkip }: ScreenProps<'MfaModal'>) {
  return (
    <section aria-label={`Code for ${profileName}`}>
      <button
        type="button"
        onClick={() => {
          onSubmit?.('123456');
          setLoading(true);
          onClose();
        }}
      >
        Submit
      </button>
      <button
        type="button"
        onClick={() => {
          onSkip?.();
          onClose();
          setLoading(false);
        }}
      >
        Skip profile
      </button>
    </section>
  );
}

export function ProfileLoadErrorPanel({
  label,
  onRetry,
  onReload,
  onAuthenticate,
}: ScreenProps<'ProfileLoadErrorPanel'>) {
  // The keys serve as button labels. A button appears only for a handler that was given, so tests
  // can tell from the buttons which ways out the frame offers.
  const actions = { Retry: onRetry, 'Reload profiles': onReload, Authenticate: onAuthenticate };
  return (
    <div role="alert">
      {label}
      {Object.entries(actions).map(
        ([name, run]) =>
          run && (
            <button key={name} type="button" onClick={run}>
              {name}
            </button>
          ),
      )}
    </div>
  );
}

export const CommandPalette = ({ isVisible }: ScreenProps<'CommandPalette'>) =>
  isVisible && <div role="dialog" aria-modal="true" aria-label="Command palette" />;

export const TableDetails = () => <p>Table details</p>;

export function DataSection({ tab }: ScreenProps<'DataSection'>) {
  const { dispatch } = useContext(ItemOperationsContext);
  // The constant assertion keeps 'PUT' a literal type, which a plain string would lose. The same
  // write serves both as a change and, with undoOf added, as its undo.
  const write = { tablePath: tab.tablePath, operationType: 'PUT', params: { id: 1 } } as const;
  const undo = { ...write, options: { undoOf: 'a change' } };
  return (
    <>
      <input aria-label={`Draft in ${tab.title}`} />
      <button type="button" onClick={() => dispatch({ type: 'ADD', ...write })}>
        Change an item
      </button>
      <button type="button" onClick={() => dispatch({ type: 'ADD_MANY', writes: [undo], areStarted: true })}>
        Undo a change
      </button>
      <button type="button" onClick={() => dispatch({ type: 'DISCARD_ALL', tablePath: tab.tablePath })}>
        End the save
      </button>
    </>
  );
}

export const QueryStateProvider = ({ children }: PropsWithChildren) => children;

/** How often the manager of the window's writes was built. */
export const managers = { built: 0 };

/**
 * Hands over an empty object in place of a manager, so a caller may keep it but not call its
 * methods. The effect runs again whenever onManager is a new function, so the count stays at one
 * only while the frame passes the same callback. The count lives in the module and is not reset
 * here.
 */
export function UpdatesManagerHost({ onManager }: ScreenProps<'UpdatesManagerHost'>) {
  useEffect(() => {
    managers.built++;
    onManager({} as UpdatesManager);
  }, [onManager]);
  return null;
}

export const ItemEditorWindow = () => <p>Item editor</p>;
export const TableSettingsModal = ({ isVisible, tablePath }: ScreenProps<'TableSettingsModal'>) =>
  isVisible && <p>Settings of {tablePath}</p>;

/**
 * Takes the props out of a real screen, whether it is a plain component or wrapped in memo.
 * Exports that are neither give never.
 */
type ScreenProps<Name extends keyof typeof screens> = (typeof screens)[Name] extends
  | React.ComponentType<infer P>
  | React.MemoExoticComponent<React.ComponentType<infer P>>
  ? P
  : never;
