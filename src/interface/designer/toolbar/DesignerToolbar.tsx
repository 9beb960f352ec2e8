/*
 * Draws the bar above the designer and sends each action to the place that owns its effect. Mode,
 * view and key visibility go up as partial choices; a new index, the excluded attributes and undo
 * go to the model store; import, home and the model switcher act on the tab by its key. Deploying
 * and exporting turn the model into another form and hand it to the outputs. The bar itself
 * remembers only which of its two dialogs is open.
 */
import Braces from 'lucide-react/icons/braces';
import Download from 'lucide-react/icons/download';
import House from 'lucide-react/icons/house';
import KeyRound from 'lucide-react/icons/key-round';
import LayoutGrid from 'lucide-react/icons/layout-grid';
import ListPlus from 'lucide-react/icons/list-plus';
import Rocket from 'lucide-react/icons/rocket';
import Settings from 'lucide-react/icons/settings';
import Shapes from 'lucide-react/icons/shapes';
import Table2 from 'lucide-react/icons/table-2';
import Undo2 from 'lucide-react/icons/undo-2';
import Upload from 'lucide-react/icons/upload';
import { useState } from 'react';
import { DropdownMenu, type Segment, SegmentedControl } from '../../ui';
import type { DesignerChoices } from '../DesignerChoices';
import { AddGsiModal } from '../dialogs/AddGsiModal';
import { DesignerSettingsModal } from '../dialogs/DesignerSettingsModal';
import type { DesignerView } from '../grid/types';
import { addIndex, type ModelState, type ModelStore, showHome } from '../model';
import { ExcludedAttributesMenu } from './ExcludedAttributesMenu';
import { type DesignerOutputs, exportMenuItems, handOver } from './exports';
import { importModelFile } from './importModelFile';
import { ModelSwitcher } from './ModelSwitcher';
import { ToolButton } from './ToolButton';
import { toNewTableInitialData } from './toNewTableInitialData';

/**
 * The values must be those of the view type, since a chosen value is passed on unchanged.
 */
const DESIGNER_VIEWS: readonly Segment<DesignerView>[] = [
  { value: 'table', id: 'tableView', 'aria-label': 'Table View', icon: Table2 },
  { value: 'attributes', id: 'attributesView', 'aria-label': 'Attributes View', icon: LayoutGrid },
  { value: 'json', id: 'blobView', 'aria-label': 'Raw JSON view', icon: Braces },
  { value: 'models', id: 'modelsView', 'aria-label': 'Models View (Read Only)', icon: Shapes },
];

/**
 * The choices hold the mode as a boolean. These two values exist only for the control and are
 * translated in both directions where it is drawn.
 */
const DESIGNER_MODES = [
  { value: 'query', label: 'Query Mode' },
  { value: 'edit', label: 'Edit Mode' },
] as const;

interface DesignerToolbarProps {
  /**
   * Names the tab whose content import, home and the model switcher replace.
   */
  tabKey: string;
  /**
   * Takes the changes, while what is drawn comes from the state beside it.
   */
  store: ModelStore;
  state: ModelState;
  outputs: DesignerOutputs;
  choices: DesignerChoices;
  /**
   * Gets only the choice that changed, so the receiver has to merge it with the others.
   */
  onChoose: (changes: Partial<DesignerChoices>) => void;
  /** The settings may be others than before. */
  onSettingsClose: () => void;
}

export function DesignerToolbar(props: DesignerToolbarProps) {
  const { tabKey, store, state, outputs, choices, onChoose } = props;
  const { view, isQueryMode, areOtherKeysVisible } = choices;
  // An empty history means that there is nothing to undo, and the undo button is disabled.
  const { model, history } = state;
  // Both dialogs are mounted only while their flag is set, so what they keep in their own state is
  // gone after closing.
  const [isAddingIndex, setAddingIndex] = useState(false);
  const [isSettingsOpen, setSettingsOpen] = useState(false);

  // Runs at every close of the settings dialog, whether or not something was changed in it, so the
  // callback must bear being called without a change.
  function closeSettings(): void {
    setSettingsOpen(false);
    props.onSettingsClose();
  }

  // Deploying goes through the same wrapper as the exports, because the conversion throws for a
  // model without a primary partition key, and the user then gets a notification. Adding an index
  // edits the model that the store passes in, not the one that was drawn.
  return (
    <div
      id="toolbar"
      role="toolbar"
      aria-label="Designer"
      className="flex shrink-0 flex-wrap items-center gap-1 border-line border-b bg-panel px-2 py-1.5"
    >
      <SegmentedControl
        aria-label="Designer mode"
        size="xs"
        options={DESIGNER_MODES}
        value={isQueryMode ? 'query' : 'edit'}
        onChange={mode => onChoose({ isQueryMode: mode === 'query' })}
      />
      <Divider />
      <ToolButton
        id="showHideKeys"
        icon={KeyRound}
        label="Show/Hide non-currently selected index attributes"
        isPressed={areOtherKeysVisible}
        onClick={() => onChoose({ areOtherKeysVisible: !areOtherKeysVisible })}
      />
      <ExcludedAttributesMenu store={store} model={model} />
      <Divider />
      <SegmentedControl
        aria-label="Designer view"
        size="xs"
        options={DESIGNER_VIEWS}
        value={view}
        onChange={view => onChoose({ view })}
      />
      <Divider />
      <ToolButton
        id="addGsi"
        icon={ListPlus}
        label="Add new Global Secondary Index (GSI)"
        onClick={() => setAddingIndex(true)}
      />
      <ToolButton
        id="undo"
        icon={Undo2}
        label="Undo Operation"
        isDisabled={history.length === 0}
        onClick={() => store.undo()}
      />
      <Divider />
      <ToolButton
        id="deploy"
        icon={Rocket}
        label="Deploy to AWS"
        onClick={() => void handOver(() => outputs.setNewTableInitialData(toNewTableInitialData(model)))}
      />
      <DropdownMenu aria-label="Export model as" items={exportMenuItems(store, outputs)}>
        <ToolButton id="export" icon={Download} label="Export Model" />
      </DropdownMenu>
      <ToolButton id="import" icon={Upload} label="Import Model" onClick={() => void importModelFile(tabKey)} />
      <ToolButton id="resetModel" icon={House} label="Go back to the home screen" onClick={() => showHome(tabKey)} />
      <ToolButton id="settings" icon={Settings} label="Settings" onClick={() => setSettingsOpen(true)} />
      <ModelSwitcher tabKey={tabKey} modelName={model.modelName} />

      {isAddingIndex && (
        <AddGsiModal
          isVisible
          onClose={() => setAddingIndex(false)}
          indexes={model.indexes}
          onAdd={index => store.edit(model => addIndex(model, index))}
        />
      )}
      {isSettingsOpen && <DesignerSettingsModal isVisible onClose={closeSettings} />}
    </div>
  );
}

/**
 * Only a line for the eye, so it is hidden from assistive technology.
 */
function Divider() {
  return <span aria-hidden className="mx-1 h-5 w-px bg-line-strong" />;
}
