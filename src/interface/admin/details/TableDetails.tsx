/*
 * Shows one table as a row of tabs with the panel of the chosen tab below. A constant list pairs
 * each id and label with a function that draws the panel, and the component keeps only the chosen
 * id in state. The panel's key joins that id with the table path, so a change of either mounts a
 * fresh panel and ends the previous one.
 */
import { type ReactNode, useState } from 'react';
import type { TableSchema, TabRecord } from '../../state/tabs';
import { CodeEditor, PanelFrame, Tabs } from '../../ui';
import { SchemaExplorer } from '../explorer/SchemaExplorer';
import { MetricsPanel } from '../metrics/MetricsPanel';
import { SemanticSearch } from '../semantic/SemanticSearch';
import { StreamViewer } from '../streams/StreamViewer';

export interface TableDetailsProps {
  /** Its table is shown. */
  tab: TabRecord;
  schema: TableSchema;
}

interface DetailsTab {
  id: string;
  label: string;
  /**
   * Called as a plain function during rendering, not mounted as a component. It must not use hooks
   * itself, as their order would change from tab to tab; the components it returns may.
   */
  draw: (props: TableDetailsProps & { tablePath: string }) => ReactNode;
}

/** Only the chosen one exists; whatever it does ends when the user goes on to another. */
const TABLE_DETAILS_TABS: readonly [DetailsTab, ...DetailsTab[]] = [
  { id: 'schema', label: 'Schema', draw: ({ schema }) => <SchemaText schema={schema} /> },
  { id: 'explorer', label: 'Explore data', draw: ({ tab }) => <SchemaExplorer tab={tab} /> },
  { id: 'semantic', label: 'Semantic search', draw: ({ tablePath }) => <SemanticSearch tablePath={tablePath} /> },
  {
    id: 'metrics',
    label: 'Metrics',
    draw: ({ tablePath, schema }) => <MetricsPanel tablePath={tablePath} schema={schema} />,
  },
  { id: 'stream', label: 'Stream', draw: ({ tablePath }) => <StreamViewer tablePath={tablePath} /> },
];

/** What there is to know of a table besides its items. */
export function TableDetails(props: TableDetailsProps) {
  const { tablePath } = props.tab;
  // Lives outside the keyed panel, so a user on Metrics stays there when the table changes while
  // this component remains mounted.
  const [chosenId, setChosenId] = useState(TABLE_DETAILS_TABS[0].id);
  // The tuple type of the list guarantees a first entry, so the fallback always gives a tab.
  const { id, label, draw } = TABLE_DETAILS_TABS.find(({ id }) => id === chosenId) ?? TABLE_DETAILS_TABS[0];
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <Tabs
        aria-label="Table details"
        type="button-border"
        className="@container shrink-0 px-3 pt-3"
        listClassName="flex-wrap @max-[480px]:gap-0.5 @max-[480px]:*:px-2"
        items={TABLE_DETAILS_TABS}
        value={id}
        onChange={setChosenId}
      />
      <div key={`${id} ${tablePath}`} role="tabpanel" aria-label={label} className="min-h-0 flex-1 overflow-y-auto p-3">
        {draw({ ...props, tablePath })}
      </div>
    </div>
  );
}

/**
 * The text is read-only, and tabFocusMode lets the Tab key move on instead of being caught by the
 * editor.
 */
function SchemaText({ schema }: Pick<TableDetailsProps, 'schema'>) {
  return (
    <PanelFrame className="h-full">
      <CodeEditor
        aria-label="Table description"
        language="json"
        value={JSON.stringify(schema, null, 2)}
        options={{ readOnly: true, tabFocusMode: true }}
      />
    </PanelFrame>
  );
}
