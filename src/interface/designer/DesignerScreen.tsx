/*
 * Lays out one open model and holds the state its parts share: the query, the highlighted pattern,
 * the settings and the target of the JSON editor. Model and index come from the store, and edits
 * go back through it. From these the screen works out the visible rows, which it hands to either
 * the grid or the models view. Cells reach the store and the JSON editor through the context
 * instead of props.
 */
import { useMemo, useState } from 'react';
import type { DesignerChoices } from './DesignerChoices';
import { DesignerContext, type JsonTarget } from './DesignerContext';
import { JsonEditor } from './editors/JsonEditor';
import { DesignerGrid } from './grid/DesignerGrid';
import {
  type AccessPattern,
  type DesignerQuery,
  type ModelState,
  type ModelStore,
  readDesignerSettings,
  selectedIndexOf,
  selectIndex,
  useModelState,
} from './model';
import { ModelsView } from './models/ModelsView';
import { AccessPatternsSidebar } from './query/AccessPatternsSidebar';
import { DesignerQueryBuilder } from './query/DesignerQueryBuilder';
import { newDesignerQuery } from './query/newDesignerQuery';
import { visibleDesignerRows } from './query/visibleDesignerRows';
import { DesignerToolbar } from './toolbar/DesignerToolbar';
import type { DesignerOutputs } from './toolbar/exports';

interface DesignerScreenProps {
  tabKey: string;
  store: ModelStore;
  outputs: DesignerOutputs;
  choices: DesignerChoices;
  onChoose: (changes: Partial<DesignerChoices>) => void;
}

/** One open model: its toolbar, its queries and its sheet. */
export function DesignerScreen({ tabKey, store, outputs, choices, onChoose }: DesignerScreenProps) {
  const state = useModelState(store);
  const { model } = state;
  const { view, isQueryMode } = choices;
  const [isAddingAttribute, setAddingAttribute] = useState(false);
  // Read when the screen mounts and again when the toolbar reports that the settings were closed.
  const [settings, setSettings] = useState(readDesignerSettings);
  const [jsonTarget, setJsonTarget] = useState<JsonTarget>();
  const { query, setQuery, highlighted, setHighlighted } = useQueryOf(store, state);
  // State setters keep their identity, so the store is the only dependency. A new object at each
  // render would redraw all cells that use the context.
  const designer = useMemo(() => ({ store, openJsonEditor: setJsonTarget, setAddingAttribute }), [store]);

  const index = selectedIndexOf(model);
  // Outside query mode the query is held back, not cleared, so it applies again when the user
  // returns to that mode.
  const rows = useMemo(
    () => visibleDesignerRows({ data: model.data, index, query: isQueryMode ? query : undefined, highlighted }),
    [model.data, index, isQueryMode, query, highlighted],
  );
  const select = (name: string) => store.edit(model => selectIndex(model, name));

  // The query and the selected index have to change together: the pattern's conditions are meant
  // for the index it names.
  function loadPattern(pattern: AccessPattern): void {
    setQuery(pattern);
    select(pattern.currentIndex);
  }

  return (
    <DesignerContext value={designer}>
      <div className="flex min-h-0 flex-1">
        {isQueryMode && (
          <AccessPatternsSidebar modelName={model.modelName} onHighlight={setHighlighted} onChoose={loadPattern} />
        )}
        <div className="flex min-w-0 flex-1 flex-col">
          <DesignerToolbar
            tabKey={tabKey}
            store={store}
            state={state}
            outputs={outputs}
            choices={choices}
            onChoose={onChoose}
            onSettingsClose={() => setSettings(readDesignerSettings())}
          />
          {isQueryMode && (
            <DesignerQueryBuilder model={model} query={query} onChange={setQuery} onIndexChange={select} />
          )}
          {view === 'models' ? (
            <ModelsView model={model} rows={rows} />
          ) : (
            <DesignerGrid
              model={model}
              rows={rows}
              choices={choices}
              settings={settings}
              isAddingAttribute={isAddingAttribute}
            />
          )}
        </div>
      </div>
      {jsonTarget && <JsonEditor store={store} target={jsonTarget} onClose={() => setJsonTarget(undefined)} />}
    </DesignerContext>
  );
}

/**
 * A query with the store and version it was made for, which tell whether it still applies.
 */
interface QueryOf {
  store: ModelStore;
  version: number;
  query: DesignerQuery;
  highlighted?: AccessPattern | undefined;
}

/** What the user looks for in a model. Another model starts with an empty query. */
function useQueryOf(store: ModelStore, { model, version }: ModelState) {
  const [kept, setKept] = useState<QueryOf>(() => ({ store, version, query: newDesignerQuery(model) }));
  const isKept = kept.store === store && kept.version === version;
  // If the store or the version differs from what was kept, this very render already uses an empty
  // query and no highlighted pattern.
  const current = isKept ? kept : { store, version, query: newDesignerQuery(model) };
  // Setting state while rendering makes React start this component over before it draws the
  // children. It ends there, because the kept store and version then match. An effect would first
  // show the old query with the new model.
  if (current !== kept) setKept(current);
  return {
    ...current,
    // Both setters build on the latest state, so calling one after the other in the same event
    // loses neither change.
    setQuery: (query: DesignerQuery) => setKept(kept => ({ ...kept, query })),
    setHighlighted: (highlighted: AccessPattern | undefined) => setKept(kept => ({ ...kept, highlighted })),
  };
}
